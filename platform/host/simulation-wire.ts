/** What the simulated host and the simulated network (`service/devices`) tell each other. */
import type { Socket } from 'node:net';
import type { NetworkInterfaceInfo } from 'node:os';
import { createInterface } from 'node:readline';
import type { RunResult } from './host';

/** Where a connection to a simulated address really goes, and where it leaves from. */
interface Route {
  loopback: string;
  port: number;
  fromLoopback: string;
  /** The adapter's address, as the desk knows it. */
  localAddress: string;
}

/** A file, because the desk reads it synchronously from another process. The network rewrites it at every change. */
export interface NetworkTable {
  os: NodeJS.Platform;
  /** On 127.0.0.1. Each connection to it is one UDP socket or one run of a program. */
  controlPort: number;
  interfaces: Record<string, NetworkInterfaceInfo[]>;
  /** By "address:port". */
  routes: Record<string, Route>;
  /** Addresses that refuse a connection; the others without a route don't answer. */
  refusing: string[];
  /** The simulated address of each loopback address that posts to the desk. */
  senders: Record<string, string>;
  /** Held by some other program of the computer. */
  takenPorts: number[];
}

export const TABLE_FILE = 'network.json';
/** Written by the desk while it listens: the loopback port that stands for its own. */
export const listenerFile = (port: number) => `listener-${port}`;

export interface ProgramCall {
  file: string;
  args: readonly string[];
  env: Record<string, string>;
}

/** One media player, in the words of the script that reads them. */
export interface PlayerSession {
  app: string;
  status: 'Playing' | 'Paused' | 'Stopped';
  title: string;
  artist: string;
  /** In seconds; 0 where the player doesn't tell. */
  duration: number;
}

export type PlayerReading = { sessions: PlayerSession[] } | { error: string };

export type HostMessage =
  | { run: ProgramCall }
  | { readPlayers: true }
  | { bind: { address: string; port: number } }
  | { send: { base64: string; address: string; port: number; from: string } };

export type NetworkMessage =
  | { result: RunResult }
  | PlayerReading
  | { bound: true }
  | { error: string }
  | { datagram: { base64: string; address: string; port: number } };

/** JSON messages over a socket, one on each line. Returns the function that sends one. */
export function exchange<Incoming, Outgoing>(socket: Socket, receive: (message: Incoming) => void) {
  createInterface({ input: socket })
    .on('line', (line) => receive(JSON.parse(line) as Incoming))
    // The socket's owner handles its errors.
    .on('error', () => {});
  return (message: Outgoing) => {
    if (socket.writable) socket.write(`${JSON.stringify(message)}\n`);
  };
}
