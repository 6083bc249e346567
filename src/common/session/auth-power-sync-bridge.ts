/** Keeps the replica's sync stream, which the main process runs, in step with the session, which lives in the window. */
import type { AuthTokenService } from './auth-token-service';

export const TAG = '[AuthPowerSyncBridge]';

/** After the first, second, third and every later failure in a row. */
const BRIDGE_BACKOFF_MS = [5000, 15_000, 30_000, 60_000];

interface BridgeParts {
  tokens: Pick<AuthTokenService, 'getToken' | 'onTokenChange'>;
  /** Resolves when the token that the window began with may be used. */
  storedSession?: Promise<void>;
  connect: (token: string) => Promise<void>;
  /** Never rejects. */
  disconnect: () => Promise<void>;
  onTokenRotated: (token: string) => void;
}

/** Keeps the stream connected while there is a token. Returns what stops it. */
export function createAuthPowerSyncBridge({
  tokens,
  storedSession = Promise.resolve(),
  connect,
  disconnect,
  onTokenRotated,
}: BridgeParts): () => void {
  let isConnecting = false;
  let isConnected = false;
  let failures = 0;
  let retry: ReturnType<typeof setTimeout> | undefined;
  let failedToken: string | null = null;
  /** One after the other, so that no stream outlives the session that it was opened for. */
  let turn = storedSession;

  const stay = async () => {
    const token = tokens.getToken();
    // Only another token is worth an attempt before its time.
    if (isConnected || token === null || token === failedToken) return;
    clearTimeout(retry);
    isConnecting = true;
    try {
      await connect(token);
      isConnected = true;
      failures = 0;
    } catch (error) {
      console.error(`${TAG} connect failed:`, error);
      failedToken = token;
      retry = setTimeout(tryAgain, BRIDGE_BACKOFF_MS[Math.min(failures++, BRIDGE_BACKOFF_MS.length - 1)]);
    } finally {
      isConnecting = false;
    }
  };
  const leave = async () => {
    isConnected = false;
    // Also after a failed connection: the main process may still be trying.
    await disconnect();
  };
  const follow = () => void (turn = turn.then(stay));
  const tryAgain = () => {
    failedToken = null;
    follow();
  };

  follow();
  const stopListening = tokens.onTokenChange(({ action, token }) => {
    if (action === 'clear') {
      clearTimeout(retry);
      failures = 0;
      failedToken = null;
      // Ends an attempt that still waits for its answer: the next person would wait with it.
      if (isConnecting) void disconnect();
      turn = turn.then(leave);
      return;
    }
    if (action === 'update' && token) onTokenRotated(token);
    follow();
  });
  return () => {
    clearTimeout(retry);
    stopListening();
  };
}
