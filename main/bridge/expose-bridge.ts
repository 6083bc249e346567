/** Publishes the bridge to the page: the three names below are all that the page gets. */
import type { PageTransport } from '../../platform/page/transport';
import { buildApi } from './build-api';
import { API_NAMESPACES } from './namespaces';
import { createPreviewWriteLock } from './preview-write-lock';
import { createRawChannelBridge } from './raw-channel-bridge';
import { materialFromArguments } from './window-material';

export function exposeBridge(target: object, transport: PageTransport): void {
  const expose = (name: 'api' | 'rawChannelBridge' | 'nuboVentana', value: unknown) =>
    Object.defineProperty(target, name, { value, enumerable: true });
  const lock = createPreviewWriteLock();

  // First: the interface tells by it that it runs inside the desk, also when the declarations below are wrong.
  expose('rawChannelBridge', Object.freeze(createRawChannelBridge(transport, lock)));
  console.log("✅ [Core IPC] Registered as 'rawChannelBridge'");
  expose('api', Object.freeze(buildApi(API_NAMESPACES, transport, lock)));
  expose('nuboVentana', materialFromArguments(transport.bridgeArguments));
}
