/** The one window of the program: created here, guarded, and forgotten when it closes. */
import path from 'node:path';
import { MAIN_PROCESS_MESSAGE } from '@main/bridge/channels';
import type { MaterialDeVentana } from '@main/bridge/contract';
import { WINDOW_MATERIAL_ARGUMENT } from '@main/bridge/window-material';
import {
  INTERFACE_ORIGIN,
  type AppWindow,
  type AppWindowOptions,
  type DesktopShell,
  type InterfaceSource,
} from '../../platform/port';
import { guardWindowLinks } from './link-guard';

export interface MainWindowOptions {
  /** Folder of the main process's build, where the bridge script lies. */
  mainFolder: string;
  /** Folder of the public files, where the icon lies. */
  publicFolder: string;
  source: InterfaceSource;
  material: MaterialDeVentana;
  /** Where the page finds the REST API: the interface and the main process take it from this one source. */
  apiAddress: string | undefined;
  /** Address of the product's download page, which the interface names where it can't update by itself. */
  downloadPage: string | undefined;
}

export function createMainWindow(shell: DesktopShell, options: MainWindowOptions) {
  const { apiAddress, downloadPage, material, source } = options;
  let current: AppWindow | null = null;

  const look: AppWindowOptions = {
    width: 1940,
    height: 1000,
    minWidth: 1440,
    minHeight: 900,
    backgroundColor: '#f3f4f7',
    icon: path.join(options.publicFolder, 'icon.png'),
    bridgeScript: path.join(options.mainFolder, 'bridge.js'),
    bridgeArguments: [WINDOW_MATERIAL_ARGUMENT + material],
    pageConstants: {
      ...(apiAddress && { 'nubo-api': apiAddress }),
      ...(downloadPage && { 'nubo-download-page': downloadPage }),
    },
    dataOrigins: apiAddress ? [new URL(apiAddress).origin] : [],
    devTools: !shell.app.isPackaged,
  };

  return {
    /** Starts what the window needs while the program still registers its handlers. */
    warmUp: () => shell.warmUp(look),
    async open(): Promise<void> {
      const window = await shell.createWindow(look);
      current = window;
      // A newer window's reference must survive the older one's close.
      window.on('closed', () => {
        if (current === window) current = null;
      });
      guardWindowLinks(
        window,
        (address) => shell.openExternal(address),
        'address' in source ? source.address : INTERFACE_ORIGIN,
      );
      window.on('page-loaded', () => {
        if (!window.isDestroyed) window.send(MAIN_PROCESS_MESSAGE, new Date().toLocaleString());
      });
      window.load(source).catch((error: unknown) => console.error('[Main] La interfaz no cargó:', error));
    },
    /** Someone started the program again: show the one that runs. */
    reveal: () => current?.focus(),
    forget(): void {
      current = null;
    },
  };
}
