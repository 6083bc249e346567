/** The access token for components that judge the session by it. */
import { useSyncExternalStore } from 'react';
import { authTokenService } from './session';

const subscribe = (listener: () => void) => authTokenService.onTokenChange(listener);
const read = () => authTokenService.getToken();

export const useSessionToken = (): string | null => useSyncExternalStore(subscribe, read);
