/** Putting a stored role, or a copy of one, into the editor, and keeping it up with what sync brings. */
import { sameGrants } from '@/common/rules/roles/normalize-grants';
import { failureText } from '../save/failure-texts';
import type { RoleRecord } from '../use-roles';
import { hasUnsavedChanges, type RoleEditorSession } from './editor-session';
import { useRoleEditorStore } from './editor-store';

/** Without a source, a blank role. */
export function openRoleCopyInEditor(source?: RoleRecord): void {
  useRoleEditorStore.getState().open({
    roleId: null,
    editable: true,
    name: source ? `${source.name} (copia)` : '',
    description: source?.description ?? '',
    grants: source?.reading.grants ?? {},
    residue: source?.reading.residue ?? [],
    sourceName: source?.name ?? null,
  });
}

type RoleSnapshot = Pick<RoleEditorSession, 'name' | 'description' | 'grants'>;

const isSameRole = (first: RoleSnapshot, second: RoleSnapshot) =>
  first.name === second.name && first.description === second.description && sameGrants(first.grants, second.grants);

const savedStateOf = (session: RoleEditorSession): RoleSnapshot => ({
  name: session.baselineName,
  description: session.baselineDescription,
  grants: session.baseline,
});

/**
 * The edited role as the replica last had it. The baseline can't stand in for it: after a save the baseline is ahead of
 * the replica until sync brings the row.
 */
let lastStored: RoleSnapshot | null = null;

/** A save sends the whole role, so that it would take back what the other desk has just given or withdrawn. */
const SAVED_ELSEWHERE = failureText(
  'Alguien más guardó este rol mientras lo editabas',
  'Si guardas ahora, lo tuyo reemplaza sus cambios. Para conservarlos, sal sin guardar y vuelve a abrir el rol.',
);

/**
 * Opens the role unless it is open. A version that arrived by sync replaces the open one only if nothing is unsaved;
 * otherwise the user is told.
 */
export function showStoredRole(role: RoleRecord, editable: boolean): void {
  const { session, saving, open } = useRoleEditorStore.getState();
  const { grants, residue, fromLegacy } = role.reading;
  const stored = { name: role.name, description: role.description ?? '', grants };
  if (session?.roleId === role.id) {
    // The row of a save that is under way may come before its answer.
    if (saving) return;
    const isKnown =
      isSameRole(stored, savedStateOf(session)) || (lastStored !== null && isSameRole(stored, lastStored));
    lastStored = stored;
    if (isKnown) return;
    if (hasUnsavedChanges(session)) return useRoleEditorStore.setState({ saveError: SAVED_ELSEWHERE });
  }
  lastStored = stored;
  open({ ...stored, roleId: role.id, editable, renamable: role.kind === 'gym', residue, fromLegacy });
}
