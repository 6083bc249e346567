/**
 * The contract between the window and the main process: one signature for each channel.
 * The main process's handlers, the bridge script and the page all take their types from here.
 */
import type { ResultEnvelope } from './envelope';
import type { API_NAMESPACES } from './namespaces';
import type { DbRequests, WatchError, WatchResult } from './types/db.types';
import type { DoorEvents, DoorRequests } from './types/door.types';
import type { FingerprintRequests } from './types/fingerprint.types';
import type { HealthRequests } from './types/health.types';
import type { InventoryRequests } from './types/inventory.types';
import type { MemberAccessRequests } from './types/member-access.types';
import type { NowPlayingEvents, NowPlayingRequests } from './types/now-playing.types';
import type { OnboardingRequests } from './types/onboarding.types';
import type { PrinterRequests } from './types/printer.types';
import type { SystemRequests } from './types/system.types';
import type { TerminalNetworkEvents, TerminalNetworkRequests } from './types/terminal-network.types';
import type { TerminalStatusEvents, TerminalStatusRequests } from './types/terminal-status.types';
import type { TerminalRequests } from './types/terminals.types';
import type { UserRequests } from './types/user.types';
import type { WorkstationRequests } from './types/workstation.types';

/** Request channels: the arguments as the window passes them, and the data of a success. */
interface Requests
  extends
    TerminalRequests,
    MemberAccessRequests,
    DoorRequests,
    TerminalNetworkRequests,
    TerminalStatusRequests,
    DbRequests,
    FingerprintRequests,
    HealthRequests,
    InventoryRequests,
    NowPlayingRequests,
    OnboardingRequests,
    PrinterRequests,
    SystemRequests,
    UserRequests,
    WorkstationRequests {}

export type RequestChannel = keyof Requests;

/** Event channels: what the main process pushes to its windows. */
export interface Events extends DoorEvents, TerminalNetworkEvents, TerminalStatusEvents, NowPlayingEvents {
  'db:powersync:watch-result': WatchResult;
  'db:powersync:watch-error': WatchError;
  'db:powersync:refresh-token-request': undefined;
  'notifications:show-toast': { type: 'info' | 'warning' | 'error'; message: string };
  'main-process-message': string;
}

export type EventChannel = keyof Events;

export type RequestArguments<C extends RequestChannel> = Parameters<Requests[C]>;
export type RequestData<C extends RequestChannel> = ReturnType<Requests[C]>;

type Namespaces = (typeof API_NAMESPACES)[number];

type MethodsOf<N extends Namespaces> = {
  [M in keyof N['methods']]: N['methods'][M] extends { channel: infer C extends RequestChannel }
    ? (...args: RequestArguments<C>) => Promise<ResultEnvelope<RequestData<C>>>
    : never;
};

/** `window.api`: a namespace of declared methods for each area, and the lock of the role preview. */
export type WindowApi = { [N in Namespaces as N['namespace']]: MethodsOf<N> } & {
  writeLock: {
    /** A text turns the lock on under that label; anything else turns it off. */
    set: (label: unknown) => void;
  };
};

export type MaterialDeVentana = 'transparente' | 'acrylic' | 'ninguno';

/** The first argument of every listener is the shell's message event; it carries nothing the page needs. */
export type ChannelListener<Args extends readonly unknown[] = readonly unknown[]> = (
  event: unknown,
  ...args: Args
) => void;

export interface RawChannelBridge {
  on<C extends EventChannel>(channel: C, listener: ChannelListener<[Events[C]]>): void;
  on(channel: string, listener: ChannelListener<any[]>): void;
  off<C extends EventChannel>(channel: C, listener: ChannelListener<[Events[C]]>): void;
  off(channel: string, listener: ChannelListener<any[]>): void;
  removeAllListeners(channel: string): void;
  send(channel: string, ...args: unknown[]): void;
  invoke(channel: string, ...args: unknown[]): Promise<unknown>;
}

declare global {
  // Absent in a plain browser: the interface tells by them whether it runs inside the desk.
  interface Window {
    api?: WindowApi;
    rawChannelBridge?: RawChannelBridge;
    nuboVentana?: MaterialDeVentana;
  }
}
