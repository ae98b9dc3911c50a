"""Names every include under src/ that looks up in the plan of the house, or lets a foreign header out of platform/."""
import pathlib
import re
import sys

# From the ground up, as CMakeLists.txt links them. Folders of one row lie side by side.
LEVELS = [['platform/files'], ['platform/graphics'], ['platform/desktop'], ['platform/testing'], ['shared'], ['model', 'storyeditor', 'ftppublish', 'companions'], ['text'], ['drawing'], ['docfile'], ['textedit'], ['frame'],
          ['bars', 'dialogs', 'exchange', 'writing', 'web'], ['fv']]
level = {folder: height for height, folders in enumerate(LEVELS) for folder in folders}

# Rooms that know only those before them. What stands beside the rooms of a folder belongs to all of them.
ROOMS = {
    'platform/graphics': ['pixels', 'fonts', 'formats', 'metafiles', 'paper'],
    'drawing': ['view', 'shapes', 'letters', 'pictures', 'pages', 'printing'],
    'bars': ['portfolio', 'guide', 'fields'],
    'dialogs': ['formatting', 'objects', 'pages', 'printing', 'options', 'wizards', 'start'],
}


# They work on whatever publication they are given. Doors to the open one are for the folders that build on them.
WITHOUT_DOORS = ['model', 'text', 'docfile']


def folder_of(path):
    parts = path.split('/')
    return '/'.join(parts[:2 if parts[0] == 'platform' else 1])


def room_of(path):
    folder, room = folder_of(path), path.split('/')[-2]
    return ROOMS[folder].index(room) if room in ROOMS.get(folder, []) else None


source = pathlib.Path(sys.argv[1])
wrong = []
for path in sorted(source.rglob('*')):
    if path.suffix not in ('.h', '.cpp'):
        continue
    folder = folder_of(str(path.relative_to(source)))
    room = room_of(str(path.relative_to(source)))
    private = folder.startswith('platform/') and (path.suffix == '.cpp' or path.name.startswith('qt_'))
    for number, line in enumerate(path.read_text().splitlines(), 1):
        include = re.match(r'#include (["<])([^">]+)', line)
        if not include:
            continue
        quote, name = include.groups()
        where = f'{path.relative_to(source)}:{number}: {name}'
        if quote == '"':
            target = folder_of(name)
            if target not in level:
                wrong.append(where + ' is named without its folder')
            elif level[target] > level[folder]:
                wrong.append(where + ' lies later')
            elif folder in WITHOUT_DOORS and name.endswith('/doors.h') and path.stem != 'doors':
                wrong.append(where + ' names no publication, so it is not for this folder')
            elif target == folder and None not in (room, room_of(name)) and room_of(name) > room:
                wrong.append(where + ' lies in a later room')
        elif not private and ('.' in name or name.startswith('Q')) and not re.match(r'sys/|unistd|fcntl', name):
            wrong.append(where + ' belongs into platform/')
print('\n'.join(wrong) or 'all includes point down')
sys.exit(bool(wrong))
