/** Which camera this computer takes the members' photos with. */
import { isPreviewActive } from '@/common/preview/preview-writes';

const KEY = 'foto-del-socio.camara';

/** Without storage the first camera is taken every time. */
function attempt<T>(action: () => T): T | null {
  try {
    return action();
  } catch {
    return null;
  }
}

export const rememberedCamera = (): string | null => attempt(() => localStorage.getItem(KEY));

export function rememberCamera(deviceId: string): void {
  if (!isPreviewActive()) attempt(() => localStorage.setItem(KEY, deviceId));
}

export function forgetCamera(): void {
  if (!isPreviewActive()) attempt(() => localStorage.removeItem(KEY));
}
