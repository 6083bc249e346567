/** The one role being edited, shared by the editor, the roles page and "Ver como". It outlives navigation, not its user. */
import { useMemo } from 'react';
import { create } from 'zustand';
import type { AccessGrants } from '@/common/access/effective-access';
import { giverView, type GiverView } from '@/common/rules/roles/give-rule';
import { normalizeGrants, sameGrants } from '@/common/rules/roles/normalize-grants';
import { onNextUser } from '@/common/session/on-next-user';
import { useAuthStore } from '@/common/session/session';
import type { SaveFailureText } from '../save/failure-texts';
import { roleDisplayName, sessionOf, type RoleEditorSession, type RoleToOpen } from './editor-session';

/**
 * Every step keeps a whole grants object, so the history is bounded.
 */
const UNDO_STEPS = 50;
/**
 * One shared object on purpose: selectors must return the same reference while nothing changes. A
 * fresh {} on each read would look like a change, render again and defeat the memo in
 * useGiverView.
 */
const NO_GRANTS: AccessGrants = {};

interface RoleEditorState {
  session: RoleEditorSession | null;
  /** "Editar aquí" is on. */
  editing: boolean;
  /** Whether the side panel of "Editar aquí" is unfolded in a narrow window. */
  panelOpen: boolean;
  saving: boolean;
  saveError: SaveFailureText | null;
  /** The last successful save, in milliseconds. */
  savedAt: number | null;
}

interface RoleEditorActions {
  open: (role: RoleToOpen) => void;
  apply: (grants: AccessGrants) => void;
  undo: () => void;
  setMeta: (meta: { name?: string; description?: string }) => void;
  setEditable: (editable: boolean) => void;
  setEditing: (on: boolean) => void;
  setPanelOpen: (panelOpen: boolean) => void;
  clearSaveError: () => void;
  discard: () => void;
}

/**
 * What opening and discarding both reset. It leaves out panelOpen, so the user's choice about the
 * side panel carries over from one role to the next.
 */
const AT_REST = { editing: false, saving: false, saveError: null, savedAt: null };

export const useRoleEditorStore = create<RoleEditorState & RoleEditorActions>()((set, get) => ({
  ...AT_REST,
  session: null,
  panelOpen: true,
  // Replaces the previous session without asking, along with its unsaved changes and undo history.
  open: (role) => set({ ...AT_REST, session: sessionOf(role) }),
  apply(given) {
    const { session } = get();
    if (!session?.editable) return;
    // Normalized before comparing, so that two ways of writing the same grants count as equal and
    // an edit without effect adds no undo step.
    const grants = normalizeGrants(given);
    if (sameGrants(grants, session.grants)) return;
    // The grants being replaced go to the end of the history. With 50 steps stored, the next edit
    // makes 51 and slice drops the oldest.
    set({ session: { ...session, grants, history: [...session.history, session.grants].slice(-UNDO_STEPS) } });
    // Must come after set, because the refresh reads the session back from the store.
    refreshPreviewFromEditor();
  },
  undo() {
    const { session } = get();
    // Undefined when the history is empty, and then undo does nothing.
    const grants = session?.history.at(-1);
    if (!session || !grants) return;
    // The step is taken off the history and the undone grants are not kept, so there is no redo.
    // Name and description stay as typed.
    set({ session: { ...session, grants, history: session.history.slice(0, -1) } });
    refreshPreviewFromEditor();
  },
  setMeta(meta) {
    const { session } = get();
    if (session?.editable && session.renamable) set({ session: { ...session, ...meta } });
  },
  setEditable(editable) {
    const { session } = get();
    if (session && session.editable !== editable) set({ session: { ...session, editable } });
  },
  setEditing(on) {
    // Asking to turn it on isn't enough: it also takes an editable session and a running preview.
    // If either is missing, editing ends up false.
    const editing = on && get().session?.editable === true && useAuthStore.getState().preview !== null;
    // Another role may have been opened since the preview began.
    if (editing) refreshPreviewFromEditor();
    set({ editing });
  },
  setPanelOpen: (panelOpen) => set({ panelOpen }),
  clearSaveError: () => set({ saveError: null }),
  discard: () => set({ ...AT_REST, session: null }),
}));

onNextUser(() => useRoleEditorStore.getState().discard());

export const useEditorGrants = (): AccessGrants => useRoleEditorStore(({ session }) => session?.grants ?? NO_GRANTS);

/** The viewer's own grants count, also during a preview. */
export function useGiverView(): GiverView {
  // A super admin is represented by 'all' instead of a list of grants; a user whose grants are
  // absent counts as having none.
  const owner = useAuthStore(({ isSuperAdmin, accessGrants }) => (isSuperAdmin ? 'all' : (accessGrants ?? NO_GRANTS)));
  const baseline = useRoleEditorStore(({ session }) => session?.baseline ?? NO_GRANTS);
  return useMemo(() => giverView(owner, baseline), [owner, baseline]);
}

/**
 * Goes through apply, so the result is normalized, undoable and ignored in a read-only session. It
 * reads the store directly and can be called from event handlers outside any hook.
 */
export function editGrants(operation: (grants: AccessGrants) => AccessGrants): void {
  const { session, apply } = useRoleEditorStore.getState();
  if (session) apply(operation(session.grants));
}

/**
 * Hands over the grants and name of this moment. The preview doesn't follow the editor by itself,
 * so each change of grants has to call this again.
 */
function preview(session: RoleEditorSession): void {
  useAuthStore
    .getState()
    .startPreview({ roleId: session.roleId, name: roleDisplayName(session), grants: session.grants });
}

/** False when no preview runs afterwards: the session refuses one to whoever may not edit roles. */
export function startPreviewFromEditor(): boolean {
  const { session } = useRoleEditorStore.getState();
  if (!session) return false;
  // A preview starts as viewing only; editing inside it has to be turned on afterwards through
  // setEditing, which requires the preview to exist.
  useRoleEditorStore.setState({ editing: false });
  preview(session);
  return useAuthStore.getState().preview !== null;
}

export function stopPreviewFromEditor(): void {
  useRoleEditorStore.setState({ editing: false });
  useAuthStore.getState().stopPreview();
}

/**
 * Updates a running preview and never starts one, so edits made in the normal editor don't switch
 * the user into a preview.
 */
function refreshPreviewFromEditor(): void {
  const { session } = useRoleEditorStore.getState();
  if (session && useAuthStore.getState().preview) preview(session);
}
