/** Real sockets of the simulated devices, all inside 127.0.0.0/8. */
import { once } from 'node:events';
import { request } from 'node:http';
import type { AddressInfo, Server, Socket } from 'node:net';

export interface LoopbackListener {
  port: number;
  dropConnections(): void;
  close(): Promise<void>;
}

export async function listenOnLoopback(server: Server, address: string): Promise<LoopbackListener> {
  const sockets = new Set<Socket>();
  // Each socket is tracked until it closes, so that dropConnections can destroy those still open
  // without touching the server itself.
  server.on('connection', (socket) => {
    sockets.add(socket);
    // The empty error listener matters: a socket error with no listener would end the whole
    // process.
    socket.on('close', () => sockets.delete(socket)).on('error', () => {});
  });
  // Port 0 lets the system pick a free port, which can be read only once the server listens.
  await once(server.listen(0, address), 'listening');
  const dropConnections = () => sockets.forEach((socket) => socket.destroy());
  return {
    port: (server.address() as AddressInfo).port,
    dropConnections,
    async close() {
      // The server stops accepting first, then the open sockets are destroyed. Awaiting before
      // that would hang for as long as a client kept its connection.
      const closed = new Promise((resolve) => server.close(resolve));
      dropConnections();
      await closed;
    },
  };
}

export interface Post {
  path: string;
  contentType: string;
  body: string | Buffer;
}

export interface PostAnswer {
  status: number;
  body: string;
}

/** Null when nobody answered. */
export const postOnLoopback = (from: string, port: number, { path, contentType, body }: Post) =>
  new Promise<PostAnswer | null>((resolve) => {
    // Counted in bytes, since "ñ" is one character but two bytes.
    const headers = { 'Content-Type': contentType, 'Content-Length': Buffer.byteLength(body) };
    request(
      { host: '127.0.0.1', port, localAddress: from, method: 'POST', path, headers, agent: false },
      (response) => {
        // An answer cut off midway rejects here and counts as no answer.
        response.toArray().then(
          (chunks) => resolve({ status: response.statusCode!, body: Buffer.concat(chunks).toString() }),
          () => resolve(null),
        );
      },
    )
      .on('error', () => resolve(null))
      .end(body);
  });
