/** The one window of the program: created here, guarded, and forgotten when it closes. */
import path from 'node:path';
import { MAIN_PROCESS_MESSAGE } from '@main/bridge/channels';
import { WINDOW_MATERIAL_ARGUMENT } from '@main/bridge/window-material';
import { followDetour, type Detours } from '../../platform/detours';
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
  /** Where the page finds the REST API: the interface and the main process take it from this one source. */
  apiAddress: string | undefined;
  /** Without it the gym's data never come, and the interface says why. */
  hasSyncAddress: boolean;
  /** Where signed uploads and downloads go, when that is another origin than the API's. */
  storageAddresses: readonly string[];
  detours: Detours;
  /** Address of the product's download page, which the interface names where it can't update by itself. */
  downloadPage: string | undefined;
  /** Address of the providers' portal, which the interface hands over with a new account. */
  providerPortal: string | undefined;
  /** Address of the member app, into which the jukebox's picture for sharing leads. */
  memberApp: string | undefined;
  /** Whether one member's notice may be sent through the member app. */
  gymAnnouncements: boolean;
}

export function createMainWindow(shell: DesktopShell, options: MainWindowOptions) {
  const { apiAddress, downloadPage, source } = options;
  let current: AppWindow | null = null;

  const look: AppWindowOptions = {
    width: 1940,
    height: 1000,
    minWidth: 1440,
    minHeight: 900,
    backgroundColor: '#f3f4f7',
    icon: path.join(options.publicFolder, 'icon.png'),
    bridgeScript: path.join(options.mainFolder, 'bridge.js'),
    // A browser's window is never see-through: the page must go on painting its own background.
    bridgeArguments: [`${WINDOW_MATERIAL_ARGUMENT}ninguno`],
    pageConstants: {
      ...(apiAddress && { 'nubo-api': apiAddress }),
      ...(!options.hasSyncAddress && { 'nubo-lacks-sync': 'true' }),
      ...(downloadPage && { 'nubo-download-page': downloadPage }),
      ...(options.providerPortal && { 'nubo-provider-portal': options.providerPortal }),
      ...(options.memberApp && { 'nubo-member-app': options.memberApp }),
      ...(options.gymAnnouncements && { 'nubo-gym-announcements': 'true' }),
    },
    dataOrigins: [apiAddress, ...options.storageAddresses].flatMap((address) =>
      address ? [new URL(address).origin] : [],
    ),
    detours: options.detours,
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
        (address) => shell.openExternal(followDetour(address, options.detours)),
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

export type MainWindow = ReturnType<typeof createMainWindow>;
