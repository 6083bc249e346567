/**
 * A made-up computer for the demo and the tests. The desk sees ordinary adapters, addresses and ports, but every socket
 * stays on loopback and every program is answered by the simulated network.
 */
import { EventEmitter } from 'node:events';
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { connect, Socket, type AddressInfo } from 'node:net';
import path from 'node:path';
import type { Host, RunResult, UdpSocket } from './host';
import {
  exchange,
  listenerFile,
  TABLE_FILE,
  type HostMessage,
  type NetworkMessage,
  type NetworkTable,
} from './simulation-wire';

const systemError = (call: string, code: string, where: string) =>
  Object.assign(new Error(`${call} ${code} ${where}`), { code });

/**
 * An own property hides the getter that the socket inherits. Without a value the real loopback
 * address stays visible.
 */
function disguise(socket: Socket, addresses: Partial<Record<'localAddress' | 'remoteAddress', string>>): Socket {
  for (const [name, value] of Object.entries(addresses))
    if (value) Object.defineProperty(socket, name, { value, configurable: true });
  return socket;
}

/** Fails as a connection attempt does: later, through the "error" event. */
function failingSocket(error: Error): Socket {
  return new Socket().connect({
    host: 'unreachable.invalid',
    port: 1,
    // The lookup fails before any connection is tried, and the socket emits this very error. The
    // delay gives the caller time to add its listeners.
    lookup: (_name, _options, callback) => void setImmediate(() => callback(error, '')),
  });
}

/**
 * A UDP socket played over one TCP link to the control port: calls go out as JSON messages, and
 * the answers come back as events. "listening" serves only bind's callback.
 */
function openUdp(controlPort: number): UdpSocket {
  const events = new EventEmitter();
  const link = connect({ port: controlPort, host: '127.0.0.1', noDelay: true });
  link.on('error', (error) => events.emit('error', error));
  let bound = { address: '0.0.0.0', port: 0 };
  let multicastFrom: string | undefined;
  let mayBroadcast = false;
  const tell = exchange<NetworkMessage, HostMessage>(link, (message) => {
    // After close() the link may still deliver lines; they are dropped, so a closed socket reports
    // nothing more.
    if (link.writableEnded) return;
    if ('bound' in message) events.emit('listening');
    if ('error' in message) events.emit('error', systemError('bind', message.error, `${bound.address}:${bound.port}`));
    if (!('datagram' in message)) return;
    const { base64, ...from } = message.datagram;
    events.emit('message', Buffer.from(base64, 'base64'), from);
  });
  return {
    on: (event: string, listener: (...args: any[]) => void) => void events.on(event, listener),
    bind(port, address, onBound) {
      bound = { address, port };
      events.once('listening', onBound);
      tell({ bind: bound });
    },
    send(data, port, address, onSent) {
      const isRefused = address === '255.255.255.255' && !mayBroadcast;
      const from = multicastFrom ?? bound.address;
      if (!isRefused) tell({ send: { base64: Buffer.from(data).toString('base64'), address, port, from } });
      // Null means only that the datagram was handed over, not that it arrived.
      setImmediate(() => onSent(isRefused ? systemError('send', 'EACCES', `${address}:${port}`) : null));
    },
    addMembership() {},
    setBroadcast: (flag) => void (mayBroadcast = flag),
    setMulticastInterface: (address) => void (multicastFrom = address),
    close() {
      // An "error" without a listener would be thrown, so an empty one replaces the one that
      // reported to the owner.
      link.removeAllListeners('error').on('error', () => {});
      link.end();
    },
  };
}

const readTable = (folder: string) => JSON.parse(readFileSync(path.join(folder, TABLE_FILE), 'utf8')) as NetworkTable;

/** Stands for the running script that reads the media players: its lines come over a socket. */
export function readSimulatedPlayers(folder: string) {
  const link = connect({ port: readTable(folder).controlPort, host: '127.0.0.1', noDelay: true });
  const ask: HostMessage = { readPlayers: true };
  // Written by hand, because exchange() would read the lines that the caller wants to read from
  // stdout.
  link.write(`${JSON.stringify(ask)}\n`);
  return {
    stdout: link,
    kill: () => link.destroy(),
    once: (event: 'close' | 'error', listener: (reason?: unknown) => void) => link.once(event, listener),
  };
}

/** @param folder where the simulated network keeps its table */
export function createSimulatedHost(folder: string): Host {
  // Read anew at each use, so a change in the network counts from the next call on. The system's
  // name alone is fixed at creation, which therefore needs the table to exist.
  const table = () => readTable(folder);

  return {
    os: table().os,
    networkInterfaces: () => table().interfaces,
    connect(address, port) {
      const { routes, refusing } = table();
      const target = `${address}:${port}`;
      // The key includes the port: a device with a route for port 80 still gives ETIMEDOUT on port
      // 81, unless its address is listed as refusing.
      const route = routes[target];
      // Nobody waits out a real time limit for an address where nothing is.
      if (!route)
        return failingSocket(systemError('connect', refusing.includes(address) ? 'ECONNREFUSED' : 'ETIMEDOUT', target));
      const socket = connect({
        host: route.loopback,
        port: route.port,
        localAddress: route.fromLoopback,
        noDelay: true,
      });
      return disguise(socket, { localAddress: route.localAddress, remoteAddress: address });
    },
    listen(server, port) {
      if (table().takenPorts.includes(port)) {
        setImmediate(() => server.emit('error', systemError('listen', 'EADDRINUSE', `0.0.0.0:${port}`)));
        return;
      }
      const file = path.join(folder, listenerFile(port));
      // Goes before the server's own listeners, so that they already see the simulated sender. A
      // sender missing from the table keeps its loopback address.
      server.prependListener('connection', (socket: Socket) =>
        disguise(socket, { remoteAddress: table().senders[socket.remoteAddress ?? ''] }),
      );
      // The system picks a free port, known only now. For port 8080 the file listener-8080 then
      // holds, say, 41873, and it is there before the caller's own "listening" listeners run.
      server.prependOnceListener('listening', () => {
        writeFileSync(file, String((server.address() as AddressInfo).port));
        server.prependOnceListener('close', () => rmSync(file, { force: true }));
      });
      server.listen(0, '127.0.0.1');
    },
    openUdp: () => openUdp(table().controlPort),
    // The one program that stays is the reader's daemon, and the simulated one is started by the network.
    launch(file, _args, { onError }) {
      // Deferred, because the listeners may be called only after launch has returned.
      setImmediate(() => onError(systemError('spawn', 'ENOENT', file)));
      return { pid: null, terminate() {} };
    },
    run: (file, args, { env = {}, timeoutMs } = {}) =>
      new Promise((resolve) => {
        const link = connect({ port: table().controlPort, host: '127.0.0.1', noDelay: true });
        // Destroying the link makes it emit "close", which calls this again; a promise keeps its
        // first result, so the later call changes nothing.
        const finish = (result: Partial<RunResult>) => {
          link.destroy();
          resolve({ code: null, stdout: '', stderr: '', timedOut: false, ...result });
        };
        link.on('error', (error) => finish({ error: error.message }));
        link.on('close', () => finish({ error: 'The simulated network has ended.' }));
        // Measures silence on the link rather than total time. As the request leaves at once and
        // one message answers it, that comes close to the program's running time. Without a limit,
        // or with 0, it waits on.
        if (timeoutMs) link.setTimeout(timeoutMs, () => finish({ timedOut: true }));
        const tell = exchange<NetworkMessage, HostMessage>(link, (message) => {
          if ('result' in message) finish(message.result);
        });
        tell({ run: { file, args, env } });
      }),
  };
}
