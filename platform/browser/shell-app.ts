/** The program as the operating system sees it: its folders, its one instance, its end. */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import path from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { LifecycleEvents, ShellApp, Unsubscribe } from '../port';
import { Events, isCalledOff } from './events';
import { lockAddress, takeInstanceLock, type InstanceLock } from './instance-lock';
import { watchWake } from './wake-watch';

const WINDOW_LIMIT_MS = 3000;

export interface AppOptions {
  name: string;
  version: string;
  /** The folder that holds the program's builds and resources. */
  appRoot: string;
}

/** Where programs keep their per-user folders. */
function appDataFolder(platform: NodeJS.Platform, env: NodeJS.ProcessEnv, home: string): string {
  if (platform === 'win32') return env.APPDATA || path.win32.join(home, 'AppData', 'Roaming');
  if (platform === 'darwin') return path.posix.join(home, 'Library', 'Application Support');
  return env.XDG_CONFIG_HOME || path.posix.join(home, '.config');
}

export class BrowserShellApp implements ShellApp {
  readonly version: string;
  readonly isPackaged: boolean;
  readonly resourcesPath: string;
  readonly appDataPath = appDataFolder(process.platform, process.env, homedir());
  readonly ownEnvironment = { ...process.env };
  userDataPath: string;
  readonly #startCommand: readonly [file: string, ...args: string[]];
  readonly #events = new Events<LifecycleEvents>();
  readonly #closeWindows: () => Promise<void>;
  #lock: InstanceLock | null = null;
  #relaunches = false;
  #isQuitHeld = false;
  #isLeaving = false;

  constructor(options: AppOptions, closeWindows: () => Promise<void>) {
    this.version = options.version;
    // An installation carries the builds, never the configuration that makes them.
    this.isPackaged = !existsSync(path.join(options.appRoot, 'vite.config.ts'));
    this.resourcesPath = path.join(options.appRoot, 'resources');
    this.userDataPath = path.join(this.appDataPath, options.name);
    // The installation's starter tells why a start fails; a process without a console tells nobody.
    const starter = path.join(options.appRoot, `${options.name}.exe`);
    this.#startCommand = existsSync(starter)
      ? [starter]
      : [process.execPath, ...process.execArgv, ...process.argv.slice(1)];
    this.#closeWindows = closeWindows;
    watchWake(() => this.emit('wake-from-sleep'));
    // On Windows no signal ends a process in order: whoever started this one closes their channel instead.
    for (const event of ['SIGINT', 'SIGTERM', 'SIGHUP', 'disconnect']) process.on(event, () => this.quit());
    if (process.connected === false) this.quit();
  }

  on<E extends keyof LifecycleEvents>(event: E, listener: (...args: LifecycleEvents[E]) => void): Unsubscribe {
    return this.#events.on(event, listener);
  }

  emit<E extends keyof LifecycleEvents>(event: E, ...args: LifecycleEvents[E]): void {
    this.#events.emit(event, ...args);
  }

  async requestSingleInstanceLock(): Promise<boolean> {
    this.#lock ??= await takeInstanceLock(lockAddress(this.userDataPath, process.platform), () =>
      this.emit('second-instance'),
    );
    return this.#lock !== null;
  }

  quit(): void {
    // Ctrl+C asks several times, through this process, its browser and the one that started it. That must not cut short
    // what the first request waits for.
    if (this.#isQuitHeld) return;
    this.#isQuitHeld = isCalledOff((event) => this.emit('before-quit', event), {});
    if (!this.#isQuitHeld) this.exit(0);
  }

  /** A browser that loses its program ends at once, and with it what the page has just stored. */
  exit(code: number): void {
    if (this.#isLeaving) return;
    this.#isLeaving = true;
    void Promise.race([this.#closeWindows(), sleep(WINDOW_LIMIT_MS)]).finally(() => this.#leave(code));
  }

  async #leave(code: number): Promise<void> {
    if (!this.#relaunches) process.exit(code);
    this.#lock?.release();
    try {
      const [file, ...args] = this.#startCommand;
      await once(spawn(file, args, { detached: true, stdio: 'ignore', env: this.ownEnvironment }), 'spawn');
      process.exit(code);
    } catch (error) {
      // The starter that waits for this process shows it.
      console.error('[Shell] El programa no pudo abrirse de nuevo:', error);
      process.exit(1);
    }
  }

  relaunch(): void {
    this.#relaunches = true;
  }
}
