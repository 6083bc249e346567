/**
 * The gym's network for the demo and the tests: a computer with its adapters and media players, terminals on their
 * cables, and the fingerprint reader. Addresses look ordinary, but each device really listens on a loopback address of its own, and
 * `platform/host/simulated-host.ts` leads the desk there.
 */
/// <reference types="vite/types/importMeta.d.ts" />
import { existsSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { inSameSubnet, prefixToMask } from '@/common/text/ipv4';
import type { Host, RunResult } from '../../platform/host/host';
import { createSimulatedHost } from '../../platform/host/simulated-host';
import {
  exchange,
  listenerFile,
  TABLE_FILE,
  type HostMessage,
  type NetworkMessage,
  type NetworkTable,
  type ProgramCall,
} from '../../platform/host/simulation-wire';
import { addressesWhenUp, defaultAdapters, type Adapter, type AdapterAddress } from './adapters';
import { listenOnLoopback, postOnLoopback, type LoopbackListener, type Post, type PostAnswer } from './loopback';
import { SimulatedPlayer } from './simulated-player';
import { SimulatedReader } from './simulated-reader';
import { SimulatedTerminal, type Cable } from './terminal/simulated-terminal';
import { newTerminalState, type TerminalState } from './terminal/terminal-state';

export interface NetworkOptions {
  os?: NodeJS.Platform;
  /** The true time, from which each terminal's own clock runs. */
  now?: () => number;
  adapters?: Adapter[];
}

/** Faults of the computer. Change them with `set`. */
export interface NetworkSwitches {
  /** TCP and UDP ports that another program holds. */
  takenPorts: number[];
  /** The firewall drops what the terminals send unasked: events and DHCP requests. */
  firewallBlocks: boolean;
  /** The user says no to every administrator prompt. */
  declinesPrompts?: boolean;
  /** Waited for while a prompt is open: a test can leave it open, or decline only one action. */
  atPrompt?: (action: string) => unknown;
  /** PowerShell doesn't tell about the adapters in time. */
  adapterQueryFails?: boolean;
}

/** A system tool of the simulated computer. Every file in `programs/` is found here and exports one by default. */
export interface Program {
  /** Whether this call is its own: several answer for "powershell.exe", each by what the script asks. */
  matches(call: ProgramCall): boolean;
  /** What it leaves out is that of a silent success. */
  run(call: ProgramCall, network: SimulatedNetwork): Partial<RunResult> | Promise<Partial<RunResult>>;
}

const programs = Object.values(
  import.meta.glob<Program>(['./programs/*.ts', '!**/*.test.ts'], { eager: true, import: 'default' }),
);

async function runProgram(call: ProgramCall, network: SimulatedNetwork): Promise<RunResult> {
  const program = programs.find((candidate) => candidate.matches(call));
  const silent = { code: 0, stdout: '', stderr: '', timedOut: false };
  if (!program) return { ...silent, code: null, error: `spawn ${call.file} ENOENT` };
  try {
    return { ...silent, ...(await program.run(call, network)) };
  } catch (error) {
    return { ...silent, code: 1, stderr: String(error) };
  }
}

interface BoundSocket {
  address: string;
  port: number;
  tell(message: NetworkMessage): void;
}

const ANY_ADDRESS = '0.0.0.0';
const DHCP_SERVER_PORT = 67;

export class SimulatedNetwork {
  /** What KORVANE_SIMULATED_NETWORK names for a desk in another process. */
  readonly folder = mkdtempSync(path.join(tmpdir(), 'nubo-network-'));
  /** After changing one, call `publish`; or use `changeAdapter`. */
  readonly adapters: Adapter[];
  readonly terminals: SimulatedTerminal[] = [];
  readonly reader = new SimulatedReader(() => this.publish());
  readonly player = new SimulatedPlayer();
  readonly switches: NetworkSwitches = { takenPorts: [], firewallBlocks: false };
  /** Every program that the desk has started. */
  readonly programsRun: ProgramCall[] = [];
  /** The action of every administrator prompt, accepted or not. */
  readonly prompts: string[] = [];
  /** For services in this process. */
  host!: Host;

  readonly #os: NodeJS.Platform;
  readonly #now: () => number;
  readonly #learned = new Set<string>();
  readonly #udpSockets = new Set<BoundSocket>();
  /** Computers that are no terminal, by their loopback address. */
  readonly #strangers = new Map<string, string>();
  #control!: LoopbackListener;
  #terminalsMade = 0;
  #isClosed = false;

  constructor({ os = 'win32', now = Date.now, adapters = defaultAdapters() }: NetworkOptions) {
    this.#os = os;
    this.#now = now;
    this.adapters = adapters;
  }

  async start(): Promise<this> {
    const control = createServer({ noDelay: true }, (link) => {
      let bound: BoundSocket | undefined;
      link.on('close', () => bound && this.#udpSockets.delete(bound));
      const tell = exchange<HostMessage, NetworkMessage>(link, (message) => {
        if ('bind' in message) this.#bind((bound = { ...message.bind, tell }));
        if ('send' in message) this.#sendToTerminals(message.send);
        if ('readPlayers' in message) link.on('close', this.player.addReader(tell));
        if (!('run' in message)) return;
        this.programsRun.push(message.run);
        void runProgram(message.run, this).then((result) => tell({ result }));
      });
    });
    this.#control = await listenOnLoopback(control, '127.0.0.1');
    await this.reader.start();
    this.publish();
    this.host = createSimulatedHost(this.folder);
    return this;
  }

  /** By default switched on, on the gym's network at 192.168.1.201, .202 and so on, and posting its events to the desk. */
  async addTerminal(state: Partial<TerminalState> = {}): Promise<SimulatedTerminal> {
    const number = ++this.#terminalsMade;
    const terminal = new SimulatedTerminal(
      { ...newTerminalState(number), ...state },
      `127.0.1.${number}`,
      this.#now,
      this.#cable,
    );
    await terminal.start();
    this.terminals.push(terminal);
    this.publish();
    return terminal;
  }

  set(switches: Partial<NetworkSwitches>): void {
    Object.assign(this.switches, switches);
    this.publish();
  }

  adapter(alias: string | null): Adapter | undefined {
    return this.adapters.find((adapter) => adapter.alias === alias);
  }

  changeAdapter(alias: string, changes: Partial<Adapter>): void {
    Object.assign(this.adapter(alias)!, changes);
    this.publish();
  }

  isUp({ alias, plugged, hung, router }: Adapter): boolean {
    return (
      plugged &&
      !hung &&
      (router !== null || this.terminals.some(({ state }) => state.pluggedInto === alias && state.on))
    );
  }

  /** The adapter's addresses now: none while it is down. */
  addressesOf(adapter: Adapter): AdapterAddress[] {
    return this.isUp(adapter) ? addressesWhenUp(adapter) : [];
  }

  /** Whether it is answered. Whoever is there tells its hardware address in any case. */
  ping(address: string): boolean {
    if (this.#isThere(address)) this.#learned.add(address);
    return this.#isThere(address) && !this.#silent().includes(address);
  }

  /** What "arp" lists. One that is gone is listed until the system has asked it again. */
  takeNeighbours(): string[] {
    const listed = [...this.#learned];
    for (const address of listed) if (!this.#isThere(address)) this.#learned.delete(address);
    return listed;
  }

  /** A post to the desk's event listener from any address: that of a computer that is no terminal, for one. */
  postFrom(address: string, event: object | string, post: Partial<Post> = {}): Promise<PostAnswer | null> {
    const loopback = `127.0.2.${(this.#strangers.size % 250) + 1}`;
    this.#strangers.set(loopback, address);
    this.publish();
    const body = typeof event === 'string' ? event : JSON.stringify(event);
    return this.#postToDesk(loopback, 8081, {
      path: '/hikvision/events',
      contentType: 'application/json',
      body,
      ...post,
    });
  }

  /** Lets the desk see the present state of adapters and devices. */
  publish(): void {
    if (this.#isClosed) return;
    const table: NetworkTable = {
      os: this.#os,
      controlPort: this.#control.port,
      interfaces: {},
      routes: {},
      refusing: ['127.0.0.1', ...this.#bystanders()],
      senders: Object.fromEntries(this.#strangers),
      takenPorts: this.switches.takenPorts,
    };
    for (const adapter of this.adapters.filter((candidate) => this.isUp(candidate)))
      table.interfaces[adapter.alias] = this.addressesOf(adapter).map(({ ip, prefixLength }) => ({
        address: ip,
        netmask: prefixToMask(prefixLength),
        cidr: `${ip}/${prefixLength}`,
        family: 'IPv4',
        mac: adapter.mac,
        internal: false,
      }));
    for (const terminal of this.terminals) {
      const [localAddress] = this.#deskAddressesFor(terminal);
      if (!localAddress) continue;
      const { address, loopback, realPort, state } = terminal;
      const fromLoopback = `127.0.1.${254 - this.adapters.indexOf(this.adapter(state.pluggedInto)!)}`;
      table.routes[`${address}:${state.port}`] = { loopback, port: realPort, fromLoopback, localAddress };
      table.refusing.push(address!);
      table.senders[loopback] = address!;
    }
    if (this.reader.state.running) {
      const local = '127.0.0.1';
      table.routes[`${local}:5000`] = {
        loopback: local,
        port: this.reader.realPort,
        fromLoopback: local,
        localAddress: local,
      };
    }
    const file = path.join(this.folder, TABLE_FILE);
    writeFileSync(`${file}.tmp`, JSON.stringify(table));
    renameSync(`${file}.tmp`, file);
  }

  async close(): Promise<void> {
    this.#isClosed = true;
    await Promise.all([this.#control, this.reader, ...this.terminals].map((part) => part.close()));
    rmSync(this.folder, { recursive: true, force: true });
  }

  #isThere(address: string): boolean {
    return (
      [...this.#bystanders(), ...this.#silent()].includes(address) ||
      this.terminals.some((terminal) => terminal.address === address && this.#deskAddressesFor(terminal).length > 0)
    );
  }

  #silent(): string[] {
    return this.adapters.flatMap((adapter) => (this.isUp(adapter) && adapter.router?.silent) || []);
  }

  /** This computer's own addresses, the routers and their neighbours. */
  #bystanders(): string[] {
    return this.adapters.flatMap((adapter) => {
      const own = this.addressesOf(adapter);
      const others = adapter.router ? [adapter.router.address, ...adapter.router.neighbours] : [];
      return [
        ...own.map(({ ip }) => ip),
        ...others.filter((other) =>
          own.some(({ ip, prefixLength }) => inSameSubnet(ip, other, prefixToMask(prefixLength))),
        ),
      ];
    });
  }

  /** This computer's addresses on the terminal's cable, whatever their subnet. */
  #addressesOnCableOf(terminal: SimulatedTerminal): AdapterAddress[] {
    const adapter = this.adapter(terminal.state.pluggedInto);
    return adapter && terminal.isRunning ? this.addressesOf(adapter) : [];
  }

  /** Those from which the terminal is reached: each must lie in the other's subnet. */
  #deskAddressesFor(terminal: SimulatedTerminal): string[] {
    const { address, state } = terminal;
    return this.#addressesOnCableOf(terminal)
      .filter(
        ({ ip, prefixLength }) =>
          address && [prefixToMask(prefixLength), state.subnetMask].every((mask) => inSameSubnet(ip, address, mask)),
      )
      .map(({ ip }) => ip);
  }

  async #postToDesk(loopback: string, port: number, post: Post): Promise<PostAnswer | null> {
    const file = path.join(this.folder, listenerFile(port));
    if (this.switches.firewallBlocks || !existsSync(file)) return null;
    // Empty for the moment in which the desk writes it.
    const realPort = Number(readFileSync(file, 'utf8'));
    return realPort ? postOnLoopback(loopback, realPort, post) : null;
  }

  #bind(socket: BoundSocket): void {
    const isOwn = this.adapters.some((adapter) => this.addressesOf(adapter).some(({ ip }) => ip === socket.address));
    if (socket.address !== ANY_ADDRESS && !isOwn) return socket.tell({ error: 'EADDRNOTAVAIL' });
    if (this.switches.takenPorts.includes(socket.port)) return socket.tell({ error: 'EADDRINUSE' });
    this.#udpSockets.add(socket);
    socket.tell({ bound: true });
    // A terminal without an address keeps asking; this stands for its next attempt.
    if (socket.port === DHCP_SERVER_PORT) for (const terminal of this.terminals) terminal.askForAddress();
  }

  /** The desk only sends multicasts and broadcasts, which reach everything on the sending adapter's cable. */
  #sendToTerminals({ base64, from, ...to }: { base64: string; from: string; address: string; port: number }): void {
    for (const terminal of this.terminals)
      if (this.#addressesOnCableOf(terminal).some(({ ip }) => ip === from))
        terminal.receiveDatagram(Buffer.from(base64, 'base64'), to);
  }

  readonly #cable: Cable = {
    changed: () => this.publish(),
    routerOf: (terminal) => this.adapter(terminal.state.pluggedInto)?.router ?? null,
    post: async (terminal, address, port, post) =>
      this.#deskAddressesFor(terminal).includes(address) ? this.#postToDesk(terminal.loopback, port, post) : null,
    broadcast: (terminal, data, fromPort, toPort) => {
      if (this.switches.firewallBlocks && toPort === DHCP_SERVER_PORT) return;
      const reached = this.#addressesOnCableOf(terminal).map(({ ip }) => ip);
      const datagram = { base64: data.toString('base64'), address: terminal.address ?? ANY_ADDRESS, port: fromPort };
      for (const { address, port, tell } of this.#udpSockets)
        if (port === toPort && reached.some((ip) => address === ip || address === ANY_ADDRESS)) tell({ datagram });
    },
  };
}

export const startSimulatedNetwork = (options: NetworkOptions = {}): Promise<SimulatedNetwork> =>
  new SimulatedNetwork(options).start();
