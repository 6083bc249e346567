/** The one record of the session: who is signed in, where, and what they may do. Screens read it and follow its changes. */
import { create } from 'zustand';
import { createJSONStorage, persist } from 'zustand/middleware';
import type { WindowApi } from '@main/bridge/contract';
import { accessIndex } from '../access/access-tree';
import { accessViewOf, canAccessNode, figureModeFor, makeRolePreview } from '../access/session-access';
import { setPreviewLabel } from '../preview/preview-writes';
import type { AuthStore } from './auth-state';
import { holdsOwnPair } from './own-pairs';
import { createSessionFlow, SIGNED_OUT, type SessionFlowParts } from './session-flow';
import type { TextStorage } from './text-storage';

interface AuthStoreParts extends SessionFlowParts {
  storage: TextStorage;
  bridge: WindowApi | undefined;
}

/**
 * Builds the store from the session flow's functions and the access checks, saves part of it in
 * `storage`, and ties the write lock to the preview.
 */
export function createAuthStore({ storage, bridge, ...parts }: AuthStoreParts) {
  const useAuthStore = create<AuthStore>()(
    persist(
      (set, get) => {
        // The flow gets this store's own `get` and `set`, so what it changes is saved and reaches
        // the subscriber below like any other change.
        const { login, logout, endRefused, checkExistingSession, reloadPermissions } = createSessionFlow(
          parts,
          get,
          set,
        );
        // `isLoading` must come after the spread to win over it. It isn't saved, so a new window
        // starts as loading until the stored session is decided on.
        return {
          ...SIGNED_OUT,
          isLoading: true,
          accessIndex,
          login,
          logout,
          endRefused,
          checkExistingSession,
          async refreshPermissions() {
            if (!get().user) console.warn('Cannot refresh permissions: no user logged in');
            else if (!(await reloadPermissions())) console.error('Failed to refresh permissions');
          },
          // Throws on a refusal and leaves the state untouched; on success the server's record
          // replaces the old one whole.
          async updateUser(changes) {
            const { user } = get();
            if (!user) throw new Error('No user logged in');
            const answer = await parts.users.update(user.id, changes);
            if (!answer.success) throw new Error(answer.error.message || 'Failed to update user');
            set({ user: answer.data });
          },
          hasPermission(module, level) {
            const state = get();
            if (!state.preview) return holdsOwnPair(state, module, level);
            // During a preview the previewed role answers, not the user: a pair is looked up as
            // "roles:update", for example, and a missing view denies it.
            const view = accessViewOf(state);
            return view === 'all' || (view?.compiled.has(`${module}:${level}`) ?? false);
          },
          can: (key) => canAccessNode(get(), key),
          figure: (key) => figureModeFor(get(), key),
          startPreview({ roleId, name, grants }) {
            const state = get();
            if (!state.isAuthenticated) console.warn('[Ver como] Sin sesión no hay vista previa.');
            else if (!holdsOwnPair(state, 'roles', 'update'))
              console.warn('[Ver como] Hace falta poder editar roles (roles:update) para ver la app como un rol.');
            else set({ preview: makeRolePreview(roleId, name, grants) });
          },
          stopPreview: () => get().preview && set({ preview: null }),
          // Changes only these two fields; the token and the permissions stay as they are.
          setUser: (user) => set({ user, isAuthenticated: user !== null }),
          setLoading: (isLoading) => set({ isLoading }),
        };
      },
      {
        name: 'auth-storage',
        storage: createJSONStorage(() => storage),
        // Neither a preview nor a sign-in under way outlives the window.
        partialize: ({
          user,
          isAuthenticated,
          currentGymContext,
          permissions,
          userRole,
          isSuperAdmin,
          permissionsLoadedAt,
          accessGrants,
          legacyPermissions,
        }) => ({
          user,
          isAuthenticated,
          currentGymContext,
          permissions,
          userRole,
          isSuperAdmin,
          permissionsLoadedAt,
          accessGrants,
          legacyPermissions,
        }),
      },
    ),
  );

  // One switch for every road by which something could be written.
  useAuthStore.subscribe(({ preview, isAuthenticated, user }, before) => {
    // A password that must be changed hides the way out of the preview, which would refuse the change.
    if (preview && (!isAuthenticated || user?.mustChangePassword)) return useAuthStore.setState({ preview: null });
    // The listener runs on every change of the store. When the line above ends a preview,
    // `setState` calls the listener again with null, and that inner call lifts the lock.
    if (preview === before.preview) return;
    // Null means that no preview is on. A role without a name still needs a text, or its label
    // would be empty.
    const label = preview && (preview.name || 'rol sin nombre');
    setPreviewLabel(label);
    bridge?.writeLock.set(label);
  });
  return useAuthStore;
}
