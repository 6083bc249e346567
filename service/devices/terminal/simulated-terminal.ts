/** An access terminal. It refuses what a real one would, and judges each person by its own clock and records. */
import { randomInt } from 'node:crypto';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { setTimeout as sleep } from 'node:timers/promises';
import { readBytes } from '../../core/http';
import type { Router } from '../adapters';
import { listenOnLoopback, type LoopbackListener, type Post, type PostAnswer } from '../loopback';
import { elementOf, need, Refusal, XML_OK, type TerminalAnswer } from './answers';
import { DHCP, DHCP_PORTS, dhcpRequest, DISCOVERY, isInquiry, probeMatch, readDhcpReply } from './datagrams';
import { DigestGuard } from './digest';
import { encodeEvent, EventQueue } from './event-queue';
import { holderOf, personRoutes } from './person-routes';
import { deviceInfo, localTime, settingsRoutes } from './settings-routes';
import type { Person, TerminalState } from './terminal-state';

/** What the network does for its terminals. */
export interface Cable {
  changed(): void;
  routerOf(terminal: SimulatedTerminal): Router | null;
  post(terminal: SimulatedTerminal, address: string, port: number, post: Post): Promise<PostAnswer | null>;
  broadcast(terminal: SimulatedTerminal, data: Buffer, fromPort: number, toPort: number): void;
}

export interface TerminalRequest {
  /** Method and path under /ISAPI, without the query: "PUT AccessControl/UserInfo/Modify". */
  call: string;
  body: string;
}

/** A fault for the next authenticated requests whose `call` contains `match`. */
export interface PlannedFault {
  match: string;
  /** One by default. */
  times?: number;
  /** Acts, then drops the connection without an answer. */
  loseAnswer?: boolean;
  /** Answers this and doesn't act. */
  answer?: TerminalAnswer;
  /** Waited for before the terminal acts: a test can hold a request there, or change something meanwhile. */
  before?: () => unknown;
}

/** Minor codes of the events of major code 5. */
export const VERDICTS = { fingerprint: 38, face: 75, noDoorRight: 6, outOfValidity: 8, unknownPerson: 9, noMatch: 39 };
const NETWORK_EVENTS = { lost: 39, back: 1031 };
const REQUESTS_KEPT = 5000;

export class SimulatedTerminal {
  /** Read it freely. Change power, cable and addresses only with `set`. */
  readonly state: TerminalState;
  /** Its own address in 127.0.0.0/8, where it really listens and posts from. */
  readonly loopback: string;
  /** The authenticated requests, oldest first. */
  readonly requests: TerminalRequest[] = [];
  /** The number of the door, for each command to open one. */
  readonly doorOpenings: number[] = [];
  /** The most requests that it was ever serving at once. */
  mostAtOnce = 0;

  readonly #now: () => number;
  readonly #cable: Cable;
  readonly #digest = new DigestGuard();
  readonly #events = new EventQueue((event) => this.#deliver(event));
  readonly #faults: PlannedFault[] = [];
  readonly #xid = randomInt(2 ** 32);
  #listener!: LoopbackListener;
  #heartbeat: NodeJS.Timeout | undefined;
  #restart: NodeJS.Timeout | undefined;
  #serial = 0;
  #serving = 0;

  constructor(state: TerminalState, loopback: string, now: () => number, cable: Cable) {
    this.state = state;
    this.loopback = loopback;
    this.#now = now;
    this.#cable = cable;
  }

  /** The address that the desk knows it by; null while it waits for one. */
  get address(): string | null {
    const { dhcp, ipAddress, lease } = this.state;
    if (!dhcp) return ipAddress;
    const lastPart = 100 + Number(this.loopback.split('.')[3]);
    return lease ?? this.#cable.routerOf(this)?.address.replace(/\d+$/, String(lastPart)) ?? null;
  }

  get isRunning(): boolean {
    return this.state.on && !this.#restart;
  }

  get realPort(): number {
    return this.#listener.port;
  }

  /** Events that its event host hasn't taken yet. */
  get undelivered(): number {
    return this.#events.waiting.length;
  }

  async start(): Promise<void> {
    const server = createServer((request, response) => {
      this.mostAtOnce = Math.max(this.mostAtOnce, ++this.#serving);
      this.#serve(request, response)
        .catch(() => response.destroy())
        .finally(() => this.#serving--);
    });
    this.#listener = await listenOnLoopback(server, this.loopback);
    this.#scheduleHeartbeats();
  }

  /** `{ on: false }`, `{ pluggedInto: null }`, `{ delayMs }`, `{ full: true }`, `{ clockOffsetMs }`, `{ password }`… */
  set(changes: Partial<TerminalState>): void {
    const { address, state } = this;
    const wasPlugged = state.pluggedInto !== null;
    Object.assign(state, changes);
    const isPlugged = state.pluggedInto !== null;
    if (!state.on) state.lease = null;
    if (!state.on || !isPlugged || this.address !== address) this.#listener.dropConnections();
    this.#cable.changed();
    if ('heartbeatMs' in changes) this.#scheduleHeartbeats();
    if (this.isRunning && wasPlugged !== isPlugged)
      void this.emit(2, isPlugged ? NETWORK_EVENTS.back : NETWORK_EVENTS.lost);
    this.askForAddress();
  }

  next(fault: PlannedFault): void {
    this.#faults.push({ times: 1, ...fault });
  }

  /** Stores a person as if the desk had; the window is given as days. */
  putPerson(employeeNo: string, name: string, firstDay = '2020-01-01', lastDay = '2037-12-31'): Person {
    const Valid = { enable: true, beginTime: `${firstDay}T00:00:00`, endTime: `${lastDay}T23:59:59` };
    const RightPlan = [{ doorNo: 1, planTemplateNo: '1' }];
    return (this.state.persons[employeeNo] = {
      employeeNo,
      name,
      userType: 'normal',
      Valid,
      doorRight: '1',
      RightPlan,
    });
  }

  /** Without an event: nobody stands there. */
  wouldAdmit(employeeNo: string): boolean {
    return this.#judge(this.state.persons[employeeNo]) === undefined;
  }

  /** Somebody identified by this number stands at the terminal. Resolves, with one of `VERDICTS`, after the post. */
  async present(employeeNo: string, method: 'fingerprint' | 'face' = 'fingerprint'): Promise<number> {
    const verdict = this.#judge(this.state.persons[employeeNo]) ?? VERDICTS[method];
    await this.emit(5, verdict, { employeeNoString: employeeNo, currentVerifyMode: 'faceOrFpOrCardOrPw' });
    return verdict;
  }

  /** A finger on the sensor; see `templateOf`. */
  async presentFinger(template: string): Promise<number> {
    const holder = holderOf(this.state, template);
    if (holder !== undefined) return this.present(holder);
    await this.emit(5, VERDICTS.noMatch, { currentVerifyMode: 'faceOrFpOrCardOrPw' });
    return VERDICTS.noMatch;
  }

  /** Any event. While the event host is away it is kept, and delivered later with its own time. */
  emit(majorEventType: number, subEventType: number, fields: object = {}): Promise<void> {
    if (!this.isRunning) throw new Error(`${this.state.name} is off.`);
    const AccessControllerEvent = {
      deviceName: this.state.name,
      majorEventType,
      subEventType,
      frontSerialNo: this.#serial,
      serialNo: ++this.#serial,
      ...fields,
    };
    return this.#events.send({ ...this.#eventHeader('AccessControllerEvent'), AccessControllerEvent });
  }

  /** Whether it arrived. Heartbeats are never kept for later. */
  sendHeartbeat(): Promise<boolean> {
    return this.#deliver(this.#eventHeader('heartBeat'));
  }

  finishRestart(): void {
    clearTimeout(this.#restart);
    this.#restart = undefined;
    this.set({});
  }

  askForAddress(): void {
    if (this.address === null) this.#sendDhcp(DHCP.DISCOVER);
  }

  receiveDatagram(data: Buffer, to: { address: string; port: number }): void {
    if (to.address === DISCOVERY.address && to.port === DISCOVERY.port && isInquiry(data))
      this.#cable.broadcast(this, probeMatch(this.state, this.address), DISCOVERY.port, DISCOVERY.port);
    if (to.port !== DHCP_PORTS.client || this.address !== null) return;
    const reply = readDhcpReply(data, this.#xid, this.state.mac);
    if (reply?.type === DHCP.OFFER) this.#sendDhcp(DHCP.REQUEST, reply.address);
    if (reply?.type === DHCP.ACK) this.set({ lease: reply.address, subnetMask: reply.mask });
  }

  close(): Promise<void> {
    this.state.on = false;
    clearInterval(this.#heartbeat);
    clearTimeout(this.#restart);
    this.#events.clear();
    return this.#listener.close();
  }

  #sendDhcp(type: number, requested?: string): void {
    const frame = dhcpRequest(type, this.#xid, this.state.mac, requested);
    this.#cable.broadcast(this, frame, DHCP_PORTS.client, DHCP_PORTS.server);
  }

  #scheduleHeartbeats(): void {
    clearInterval(this.#heartbeat);
    const { heartbeatMs } = this.state;
    if (heartbeatMs > 0) this.#heartbeat = setInterval(() => void this.sendHeartbeat(), heartbeatMs).unref();
  }

  /** The reason to refuse, if there is one. */
  #judge(person: Person | undefined): number | undefined {
    if (!person) return VERDICTS.unknownPerson;
    if (!person.doorRight || !person.RightPlan?.length) return VERDICTS.noDoorRight;
    const { enable, beginTime, endTime } = person.Valid;
    const wall = localTime(this.state, this.#now()).slice(0, 19);
    return enable && (wall < beginTime || wall > endTime) ? VERDICTS.outOfValidity : undefined;
  }

  #eventHeader(eventType: string) {
    const { state, address } = this;
    return {
      ipAddress: address ?? '0.0.0.0',
      macAddress: state.mac,
      dateTime: localTime(state, this.#now()),
      eventType,
    };
  }

  async #deliver(event: object): Promise<boolean> {
    const { eventHost, sendsPictures } = this.state;
    if (!eventHost.subscribed || eventHost.parameterFormatType !== 'JSON' || !eventHost.url.startsWith('/'))
      return false;
    const post = { path: eventHost.url, ...encodeEvent(event, sendsPictures && 'AccessControllerEvent' in event) };
    return (await this.#cable.post(this, eventHost.ipAddress, eventHost.portNo, post))?.status === 200;
  }

  async #serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const body = (await readBytes(request)).toString();
    const { delayMs, activated } = this.state;
    if (delayMs === Infinity) return;
    if (delayMs > 0) await sleep(delayMs, undefined, { ref: false });
    if (!this.isRunning) return void response.destroy();
    if (!activated || !this.#digest.admits(request, this.state))
      return void response.writeHead(401, { 'WWW-Authenticate': this.#digest.challenge() }).end();

    const url = new URL(request.url!, 'http://terminal');
    const call = `${request.method} ${url.pathname.replace(/^\/ISAPI\//, '')}`;
    if (this.requests.push({ call, body }) > REQUESTS_KEPT) this.requests.shift();
    const fault = this.#faults.find(({ match, times }) => times! > 0 && call.includes(match));
    if (fault) fault.times!--;
    await fault?.before?.();
    if (call === 'PUT System/reboot' && !fault?.answer) return this.#beginRestart();

    let changes: Partial<TerminalState> | undefined;
    let answer = fault?.answer;
    try {
      const wantsJson = url.searchParams.get('format') === 'json';
      answer ??= { status: 200, body: this.#route(call, wantsJson, body, (later) => (changes = later)) };
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      answer = error.answer;
    }
    if (fault?.loseAnswer) response.destroy();
    else {
      const isXml = typeof answer.body === 'string';
      response.writeHead(answer.status, { 'Content-Type': isXml ? 'application/xml' : 'application/json' });
      response.end(isXml ? answer.body : JSON.stringify(answer.body));
    }
    if (!changes) return;
    // Not through `set`, which would cut off the answer.
    Object.assign(this.state, changes);
    this.#cable.changed();
  }

  #route(call: string, wantsJson: boolean, body: string, afterAnswer: (changes: Partial<TerminalState>) => void) {
    const { state, address } = this;
    if (call === 'GET System/deviceInfo' && wantsJson) return { DeviceInfo: deviceInfo(state) };
    const [, door] = /^PUT AccessControl\/RemoteControl\/door\/(\d+)$/.exec(call) ?? [];
    if (door) {
      need(elementOf(elementOf(body, 'RemoteControlDoor') ?? '', 'cmd') === 'open', 'cmd');
      this.doorOpenings.push(Number(door));
      return XML_OK;
    }
    const settingsRoute = settingsRoutes[call];
    if (settingsRoute) return settingsRoute({ state, address, now: this.#now(), afterAnswer }, body);
    const personRoute = call.includes(' AccessControl/') && personRoutes[call.replace(' AccessControl/', ' ')];
    if (!personRoute) throw new Refusal(404, 4, 'notSupport');
    need(wantsJson, 'format');
    let parsed: unknown;
    try {
      parsed = JSON.parse(body || '{}');
    } catch {
      throw new Refusal(400, 5, 'badJsonFormat');
    }
    return personRoute(state, parsed ?? {});
  }

  #beginRestart(): void {
    this.#restart = setTimeout(() => this.finishRestart(), this.state.restartMs).unref();
    this.state.lease = null;
    this.#events.clear();
    this.#listener.dropConnections();
    this.#cable.changed();
  }
}
