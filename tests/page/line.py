"""A line to the world as the page has one, for whoever sends what no browser would."""
import hashlib
import json
import socket

from wsproto import ConnectionType, WSConnection
from wsproto.events import AcceptConnection, CloseConnection, Message, Ping, RejectConnection, Request, TextMessage


def id_of(secret):
    return "u" + hashlib.sha256(secret.encode()).hexdigest()[:32]


class Line:
    """A proxy on the server's machine says from which address it comes."""

    def __init__(self, port, address):
        self.socket = socket.create_connection(("127.0.0.1", port), timeout=30)
        self.protocol = WSConnection(ConnectionType.CLIENT)
        self.send(Request(host="here", target="/world", extra_headers=[(b"X-Forwarded-For", address.encode())]))
        self.hear()

    def send(self, event):
        self.socket.sendall(self.protocol.send(event))

    def send_half(self, text):
        self.send(Message(text, message_finished=False))

    def hear(self):
        text = ""
        while True:
            for event in self.protocol.events():
                if isinstance(event, (CloseConnection, RejectConnection)):
                    raise ConnectionError("the server wants no more")
                if isinstance(event, Ping):
                    self.send(event.response())
                if isinstance(event, AcceptConnection):
                    return None
                if isinstance(event, TextMessage):
                    text += event.data
                    if event.message_finished:
                        if text != "{}":  # it is still at work
                            return json.loads(text)
                        text = ""
            self.protocol.receive_data(self.socket.recv(1 << 16) or None)

    def tell(self, call, secret="", number=1):
        self.send(Message(json.dumps({**call, "secret": secret, "number": number})))

    def ask(self, call, secret="", number=1):
        self.tell(call, secret, number)
        return self.hear()
