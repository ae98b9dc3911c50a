"""A server for one test: ftp_server.py FOLDER KIND. Prints its port; ends with its input.

KIND "plain" or "tls"; "silent" answers nothing after the login, "slow" gives each file half a second.
Nothing named "fixed" can be deleted.
"""
import os
import sys
import threading
import time

from OpenSSL import SSL, crypto
from pyftpdlib.authorizers import DummyAuthorizer
from pyftpdlib.handlers import FTPHandler, TLS_FTPHandler
from pyftpdlib.servers import FTPServer

folder, kind = sys.argv[1:]
handler = TLS_FTPHandler if kind == "tls" else FTPHandler


def context():
    """With a certificate that nobody has seen before."""
    key = crypto.PKey()
    key.generate_key(crypto.TYPE_RSA, 2048)
    certificate = crypto.X509()
    certificate.get_subject().CN = "localhost"
    certificate.set_issuer(certificate.get_subject())
    certificate.gmtime_adj_notBefore(0)
    certificate.gmtime_adj_notAfter(86400)
    certificate.set_pubkey(key)
    certificate.sign(key, "sha256")
    made = SSL.Context(SSL.SSLv23_METHOD)
    made.use_certificate(certificate)
    made.use_privatekey(key)
    return made


class Handler(handler):
    def pre_process_command(self, line, cmd, arg):
        if kind == "slow" and cmd == "STOR":
            time.sleep(0.5)
        if cmd == "DELE" and arg.endswith("fixed"):
            return self.respond("550 Permission denied.")
        if kind != "silent" or cmd in ("USER", "PASS", "PWD", "AUTH"):
            super().pre_process_command(line, cmd, arg)


Handler.authorizer = DummyAuthorizer()
Handler.authorizer.add_user("anna", "geheim", folder, perm="elradfmwMT")
if kind == "tls":
    Handler.ssl_context = context()
    Handler.tls_control_required = Handler.tls_data_required = True
server = FTPServer(("127.0.0.1", 0), Handler)
print(server.address[1], flush=True)
threading.Thread(target=lambda: (sys.stdin.read(), os._exit(0)), daemon=True).start()
server.serve_forever()
