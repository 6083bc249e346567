/** What the window asks of the `user` namespace and what comes back, channel by channel. */

/** A session that this computer gave out by itself, without internet. */
export interface OfflineSession {
  user: {
    id: string;
    email: string;
    name: string;
    lastName: string;
    isActive: boolean;
    mustChangePassword: boolean;
  };
  /** Carries no audience: the server accepts it nowhere. */
  token: string;
}

export interface UserRequests {
  'auth:user:authenticate': (email: string, password: string) => OfflineSession;
}
