/** The session as screens see it. */
import type { ResultEnvelope } from '@main/bridge/envelope';
import type { AccessIndex } from '../access/access-index';
import type { AccessKey, FigureKey } from '../access/access-tree';
import type { AccessGrants, FigureMode } from '../access/effective-access';
import type { PermissionLevel, PermissionModule, PermissionPair } from '../access/legacy-permissions';
import type { AccessState } from '../access/session-access';

/** The user's record as the server or the offline sign-in gave it; it holds more than is named here. */
export interface SessionUser {
  id: string;
  email: string | null;
  name: string;
  lastName: string | null;
  /** The password was reset: nothing else opens until there is a new one. */
  mustChangePassword?: boolean;
  [field: string]: unknown;
}

interface GymContext {
  gymId: string;
  branchId: string | null;
  /** Name of the user's main role. */
  role: string | null;
  /** The session doesn't know the names: `useGymIdentity` and `useBranchName` read them. */
  gymName?: string;
  branchName?: string;
}

export interface UserRole {
  id: string;
  name: string;
  description: string | null;
  isSystemRole: boolean;
}

export interface AuthState extends AccessState {
  user: SessionUser | null;
  /** A sign-in is under way, or the start of the window still decides about a stored session. */
  isLoading: boolean;
  /** The server ended the last session, not its user. */
  wasRefused: boolean;
  currentGymContext: GymContext | null;
  permissions: readonly PermissionPair[] | null;
  userRole: UserRole | null;
  /** When the permissions arrived, in milliseconds; null while they haven't. */
  permissionsLoadedAt: number | null;
  accessIndex: AccessIndex;
}

interface AuthActions {
  /** Online, or against the credential on this computer when the server can't be reached. */
  login: (email: string, password: string) => Promise<ResultEnvelope<{ user: SessionUser; token: string }>>;
  logout: () => Promise<void>;
  /** The server refuses the session: somebody closed it elsewhere, or changed the account. */
  endRefused: () => Promise<void>;
  /** Once at the start of the window: goes on with the stored session, or ends it. */
  checkExistingSession: () => Promise<void>;
  updateUser: (changes: Partial<SessionUser>) => Promise<void>;
  refreshPermissions: () => Promise<void>;
  hasPermission: (module: PermissionModule, level: PermissionLevel) => boolean;
  can: (key: AccessKey) => boolean;
  figure: (key: FigureKey) => FigureMode;
  /** Shows the program as a role sees it ("Ver como"); every write is refused meanwhile. */
  startPreview: (role: { roleId: string | null; name: string; grants: AccessGrants }) => void;
  stopPreview: () => void;
  setUser: (user: SessionUser | null) => void;
  setLoading: (isLoading: boolean) => void;
}

export type AuthStore = AuthState & AuthActions;
