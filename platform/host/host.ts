/**
 * This computer as the terminal code sees it: its adapters, sockets and system tools. Nothing else in the main process
 * opens a socket to a device, so the demo and the tests can put a simulated network in its place.
 */
import type { Socket as DatagramSocket } from 'node:dgram';
import type { Server, Socket } from 'node:net';
import type { NetworkInterfaceInfo } from 'node:os';

/** The part of Node's UDP socket that is used. */
export interface UdpSocket extends Pick<DatagramSocket, 'addMembership' | 'setBroadcast' | 'setMulticastInterface'> {
  bind(port: number, address: string, onBound: () => void): void;
  send(data: Uint8Array, port: number, address: string, onSent: (error: Error | null) => void): void;
  on(event: 'message', listener: (data: Buffer, from: { address: string; port: number }) => void): void;
  on(event: 'error', listener: (error: NodeJS.ErrnoException) => void): void;
  close(): void;
}

export interface RunOptions {
  /** Without it the process may take as long as it likes, as a prompt to the user does. */
  timeoutMs?: number;
  /** Added to this process's environment. */
  env?: Record<string, string>;
}

export interface RunResult {
  /** Null when the process didn't start or was ended for taking too long. */
  code: number | null;
  /** What it wrote until then, as UTF-8. */
  stdout: string;
  stderr: string;
  timedOut: boolean;
  /** Why it didn't start. */
  error?: string;
}

export interface ProgramListeners {
  onOutput(text: string): void;
  onErrorOutput(text: string): void;
  /** It couldn't be started. `onExit` doesn't follow. */
  onError(error: Error): void;
  /** The code is null after a signal. */
  onExit(code: number | null): void;
}

export interface RunningProgram {
  pid: number | null;
  /** Sends the termination signal. */
  terminate(): void;
}

export interface Host {
  readonly os: NodeJS.Platform;
  networkInterfaces(): NodeJS.Dict<NetworkInterfaceInfo[]>;
  /** Like `net.connect`. For HTTP, return it from the request's `createConnection`. */
  connect(address: string, port: number): Socket;
  /** Like `server.listen` on every IPv4 address: the server then emits "listening" or "error". */
  listen(server: Server, port: number): void;
  /** IPv4, with address reuse. */
  openUdp(): UdpSocket;
  /** Runs a program with a hidden window and without a shell. Never rejects. */
  run(file: string, args: readonly string[], options?: RunOptions): Promise<RunResult>;
  /** Like `run`, for a program that stays. The listeners are called only after this has returned. */
  launch(file: string, args: readonly string[], options: ProgramListeners & { cwd?: string }): RunningProgram;
}
