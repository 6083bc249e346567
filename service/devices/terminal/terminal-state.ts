/** Everything that a simulated terminal holds, as plain data. */
import { DESK_ADDRESS, GYM_ADAPTER } from '../adapters';

export interface Person {
  employeeNo: string;
  name: string;
  userType: string;
  /** Wall times of the terminal's own clock. */
  Valid: { enable: boolean; beginTime: string; endTime: string };
  doorRight?: string;
  RightPlan?: { doorNo: number; planTemplateNo: string }[];
}

interface EventHost {
  url: string;
  protocolType: string;
  parameterFormatType: string;
  addressingFormatType: string;
  ipAddress: string;
  portNo: number;
  /** False once a document without the subscription block was written: no more events are sent. */
  subscribed: boolean;
}

export interface TerminalState {
  name: string;
  serialNumber: string;
  mac: string;
  username: string;
  password: string;
  /** A terminal out of the box answers discovery, but nothing else. */
  activated: boolean;
  on: boolean;
  /** The alias of the adapter whose cable it is on; null when unplugged. */
  pluggedInto: string | null;

  /** On DHCP it uses `lease`, or what a router on its cable lends it, in place of `ipAddress`. */
  dhcp: boolean;
  ipAddress: string;
  subnetMask: string;
  gateway: string;
  port: number;
  lease: string | null;

  /** How far its clock is ahead of the true time. */
  clockOffsetMs: number;
  /** East of UTC is positive. */
  utcOffsetMinutes: number;
  timeZone: string;
  eventHost: EventHost;

  maxPersons: number;
  maxFingerprints: number;
  /** By employee number. */
  persons: Record<string, Person>;
  /** Templates by employee number, then by finger (1 to 10). */
  fingerprints: Record<string, Record<number, string>>;
  /** The employee numbers of those whose face it knows. */
  faces: string[];

  /** Added before each answer; Infinity never answers. */
  delayMs: number;
  /** Refuses new persons, whatever it holds. */
  full: boolean;
  /** Some firmware ignores `employeeNoList` and answers with the first person that it holds. */
  ignoresNumberFilter: boolean;
  /** Posts events as multipart bodies with a picture. */
  sendsPictures: boolean;
  /** 0 sends none. */
  heartbeatMs: number;
  /** How long a restart takes, unless `finishRestart` ends it. */
  restartMs: number;
}

export const TERMINAL_MODEL = 'DS-K1T342MFWX';
export const TERMINAL_FIRMWARE = 'V3.3.15';
export const TERMINAL_PASSWORD = 'Puerta-2024';

export const newTerminalState = (number: number): TerminalState => ({
  name: `Terminal ${number}`,
  serialNumber: `${TERMINAL_MODEL}-SIM${String(number).padStart(6, '0')}`,
  mac: `02:00:00:00:01:${number.toString(16).padStart(2, '0')}`,
  username: 'admin',
  password: TERMINAL_PASSWORD,
  activated: true,
  on: true,
  pluggedInto: GYM_ADAPTER,
  dhcp: false,
  ipAddress: `192.168.1.${200 + number}`,
  subnetMask: '255.255.255.0',
  gateway: '192.168.1.1',
  port: 80,
  lease: null,
  clockOffsetMs: 0,
  utcOffsetMinutes: -360,
  timeZone: 'CST+6:00:00',
  eventHost: {
    url: '/hikvision/events',
    protocolType: 'HTTP',
    parameterFormatType: 'JSON',
    addressingFormatType: 'ipaddress',
    ipAddress: DESK_ADDRESS,
    portNo: 8081,
    subscribed: true,
  },
  maxPersons: 1500,
  maxFingerprints: 3000,
  persons: {},
  fingerprints: {},
  faces: [],
  delayMs: 0,
  full: false,
  ignoresNumberFilter: false,
  sendsPictures: false,
  heartbeatMs: 30_000,
  restartMs: 30_000,
});

/** What differs in a terminal that was activated on its screen and has had nothing else set. */
export const factorySettings = (): Partial<TerminalState> => ({
  ipAddress: '192.0.0.64',
  gateway: '0.0.0.0',
  utcOffsetMinutes: 480,
  timeZone: 'CST-8:00:00',
  eventHost: {
    url: '',
    protocolType: 'HTTP',
    parameterFormatType: 'XML',
    addressingFormatType: 'ipaddress',
    ipAddress: '0.0.0.0',
    portNo: 80,
    subscribed: true,
  },
});
