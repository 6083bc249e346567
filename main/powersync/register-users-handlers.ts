/** Answers the `user` namespace. */
import { errorMessageOr, errorResult, okResult } from '@main/bridge/envelope';
import type { RequestHandlers } from '../shell/handle';
import { authenticateOffline, LOCAL_AUTH_SIN_CREDENCIAL, type OfflineSignInSettings } from './offline-sign-in';

export function registerUsersHandlers(requests: RequestHandlers, settings: OfflineSignInSettings): void {
  console.log('Initializing users IPC handlers...');
  requests.handle('auth:user:authenticate', async (_event, email, password) => {
    try {
      return okResult(await authenticateOffline(email, password, settings));
    } catch (error) {
      // Only the code for a missing local credential reaches the window unchanged, so that it can
      // tell this case from the rest. Any other failure, whatever code it carries, becomes
      // AUTH_ERROR with the error's own message, or the general one.
      const hasNone = (error as { code?: unknown }).code === LOCAL_AUTH_SIN_CREDENCIAL;
      return errorResult(
        hasNone ? LOCAL_AUTH_SIN_CREDENCIAL : 'AUTH_ERROR',
        errorMessageOr(error, 'Authentication failed'),
      );
    }
  });
  console.log('✅ Users IPC handlers registered successfully');
}
