/** The one window of the program: created here, guarded, and forgotten when it closes. */
import path from 'node:path';
import { MAIN_PROCESS_MESSAGE } from '@main/bridge/channels';
import type { MaterialDeVentana } from '@main/bridge/contract';
import { WINDOW_MATERIAL_ARGUMENT } from '@main/bridge/window-material';
import type { AppWindow, DesktopShell, InterfaceSource } from '../../platform/port';
import { guardWindowLinks } from './link-guard';

export interface MainWindowOptions {
  /** Folder of the main process's build, where the bridge script lies. */
  mainFolder: string;
  /** Folder of the public files, where the icon lies. */
  publicFolder: string;
  source: InterfaceSource;
  material: MaterialDeVentana;
  /** Where the page finds the REST API; the main process and the interface take it from this one source. */
  apiAddress: string | undefined;
}

export function createMainWindowHolder(shell: DesktopShell, options: MainWindowOptions) {
  let current: AppWindow | null = null;

  return {
    async create(): Promise<void> {
      const window = await shell.createWindow({
        width: 1940,
        height: 1000,
        minWidth: 1440,
        minHeight: 900,
        backgroundColor: '#f3f4f7',
        icon: path.join(options.publicFolder, 'icon.png'),
        bridgeScript: path.join(options.mainFolder, 'bridge.js'),
        bridgeArguments: [WINDOW_MATERIAL_ARGUMENT + options.material],
        devTools: !shell.app.isPackaged,
      });
      current = window;
      // A newer window's reference must survive the older one's close.
      window.on('closed', () => {
        if (current === window) current = null;
      });
      guardWindowLinks(window, (address) => shell.openExternal(address), 'https://nubo-desk.internal');
      window.on('page-loaded', () => {
        if (!window.isDestroyed) window.send(MAIN_PROCESS_MESSAGE, new Date().toLocaleString());
      });
      window.load(options.source).catch((error: unknown) => {
        console.error('[Main] La interfaz no cargó:', error);
      });
    },
    /** Someone started the program again: show him the one that runs. */
    reveal(): void {
      if (!current || current.isDestroyed) return;
      if (current.isMinimized) current.restore();
      current.focus();
    },
    forget(): void {
      current = null;
    },
  };
}
