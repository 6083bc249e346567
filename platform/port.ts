/**
 * What the program expects of a desktop shell: windows, messages between window and main process, and what the
 * operating system keeps for it. The main process knows only this port, so that another shell could stand behind it.
 */
import type { Detours } from './detours';

export type Unsubscribe = () => void;

/** The program can't start on this computer. The message tells the user why, and what to do. */
export class CannotStart extends Error {}

/** An event whose default action a listener can call off. */
export interface CancellableEvent {
  preventDefault(): void;
}

export interface LifecycleEvents {
  /** Someone asked the program to end. Called off, it goes on until `exit`. */
  'before-quit': [event: CancellableEvent];
  'window-all-closed': [];
  /** macOS: the dock icon was clicked. */
  activate: [];
  /** Another launch of the program was turned away. */
  'second-instance': [];
  'wake-from-sleep': [];
}

export interface ShellApp {
  /** True in an installed build, false in a development run. */
  readonly isPackaged: boolean;
  readonly version: string;
  readonly resourcesPath: string;
  /** The folder for every per-computer file. */
  userDataPath: string;
  /** The folder that holds the per-user folders of all programs. */
  readonly appDataPath: string;
  /** For programs that outlive this one: the settings of this run would otherwise prevail over a corrected file. */
  readonly ownEnvironment: NodeJS.ProcessEnv;
  /** False when another instance holds the lock of this user-data folder. */
  requestSingleInstanceLock(): Promise<boolean>;
  on<E extends keyof LifecycleEvents>(event: E, listener: (...args: LifecycleEvents[E]) => void): Unsubscribe;
  /** Asks the program to end: `before-quit` first, then the windows close. */
  quit(): void;
  /** Ends the process without asking anyone, as soon as the window has stored what its page keeps. */
  exit(code: number): void;
  relaunch(): void;
}

/** The window that sent a message. */
export interface MessageEvent {
  readonly sender: AppWindow;
}

export interface ShellMessages {
  /** One handler a channel; a second registration is a mistake and throws. */
  handle(channel: string, handler: (event: MessageEvent, ...args: any[]) => unknown): void;
  /** One-way messages from a window. */
  on(channel: string, listener: (event: MessageEvent, ...args: any[]) => void): Unsubscribe;
}

export interface AppWindowOptions {
  width: number;
  height: number;
  minWidth: number;
  minHeight: number;
  /** Shown until the page paints, so that the window never flashes white. */
  backgroundColor: string;
  /** Image file for the task bar, unless the page names an icon of its own. */
  icon?: string;
  /** File of the bridge script, which runs before the page's own scripts on every load. */
  bridgeScript: string;
  /** Constants given to the bridge script, in place of process arguments. */
  bridgeArguments: readonly string[];
  /** Constants that the interface finds in its own page, as `<meta name=… content=…>`. */
  pageConstants?: Readonly<Record<string, string>>;
  /** Origins that the page may ask for data (REST API, storage), whatever cross-origin headers they send. */
  dataOrigins?: readonly string[];
  /** Where requests to names of a demo go. */
  detours?: Detours;
  devTools: boolean;
}

/** The built files' private address: no server stands behind it, the window's requests to it are answered from disk. */
export const INTERFACE_ORIGIN = 'https://nubo-desk.internal';

/** Where the interface comes from: the built files, or a development server. */
export type InterfaceSource = { folder: string } | { address: string };

interface NavigationEvent extends CancellableEvent {
  readonly address: string;
}

export interface AppWindowEvents {
  /** A page begins: the first one, a reload, or one in place of a crashed one. Nobody listens for the page before. */
  'page-started': [];
  /** The page finished loading, the first time and after every reload. */
  'page-loaded': [];
  closed: [];
  /** The page wants to leave the interface. Not called off, it does. */
  'will-navigate': [event: NavigationEvent];
  /** The page wants a second window. It never gets one; listeners decide what becomes of the address. */
  'window-requested': [address: string];
}

export interface AppWindow {
  readonly id: number;
  readonly isDestroyed: boolean;
  on<E extends keyof AppWindowEvents>(event: E, listener: (...args: AppWindowEvents[E]) => void): Unsubscribe;
  load(source: InterfaceSource): Promise<void>;
  /** One-way message to the page; order holds, also across big messages. */
  send(channel: string, payload?: unknown): void;
  /** Brings the window to the front, also out of the task bar. */
  focus(): void;
  close(): void;
}

export interface SandboxedWindowOptions {
  title: string;
  width: number;
  height: number;
  minWidth: number;
  minHeight: number;
  devTools: boolean;
}

export interface SandboxedWindowEvents {
  closed: [];
  'will-navigate': [event: NavigationEvent];
}

/**
 * A window of its own for a page of the service: nothing of the program reaches it, its session lives in memory only,
 * every permission is refused, every download cancelled and every further window closed.
 */
export interface SandboxedWindow {
  readonly isDestroyed: boolean;
  on<E extends keyof SandboxedWindowEvents>(
    event: E,
    listener: (...args: SandboxedWindowEvents[E]) => void,
  ): Unsubscribe;
  /** Rejects with an error whose message holds the network stack's "net::ERR_…" name. */
  load(address: string): Promise<void>;
  destroy(): void;
}

export interface ShellFetchOptions {
  timeoutMs: number;
}

export interface ShellFetchAnswer {
  status: number;
}

export interface SystemPrinterInfo {
  name: string;
  displayName: string;
  isDefault: boolean;
  /** 0 ready, 1 printing, anything else trouble. */
  status: number;
}

export interface SecureStorage {
  /** False where the operating system keeps no secrets for programs. */
  isAvailable(): Promise<boolean>;
  encrypt(plain: string): Promise<string>;
  decrypt(sealed: string): Promise<string>;
}

export interface DesktopShell {
  readonly app: ShellApp;
  readonly messages: ShellMessages;
  readonly secureStorage: SecureStorage;
  /** Starts what the window needs while the program still registers its handlers; `createWindow` takes it over. */
  warmUp(options: AppWindowOptions): void;
  /** One window at a time. */
  createWindow(options: AppWindowOptions): Promise<AppWindow>;
  /** Every open window, oldest first. */
  windows(): readonly AppWindow[];
  openSandboxedWindow(options: SandboxedWindowOptions, parent?: AppWindow): Promise<SandboxedWindow>;
  /** Forgets what the sandboxed windows' session stored. */
  clearSandboxedSession(): Promise<void>;
  /** Opens an address with the program the operating system has for it. */
  openExternal(address: string): Promise<void>;
  /** A GET request through the browser's network stack, bypassing every cache; failures carry its "net::ERR_…" names. */
  fetch(address: string, options: ShellFetchOptions): Promise<ShellFetchAnswer>;
  printers(): Promise<SystemPrinterInfo[]>;
}
