/** Saves the role being edited. The user may go on editing meanwhile: those edits count as unsaved afterwards. */
import type { AccessGrants } from '@/common/access/effective-access';
import { sameGrants } from '@/common/rules/roles/normalize-grants';
import { ROLE_NAME_MIN } from '@/common/rules/roles/role-names';
import { hasMetaChanges, type RoleEditorSession } from '../model/editor-session';
import { stopPreviewFromEditor, useRoleEditorStore } from '../model/editor-store';
import { toAccessProfile } from '../model/grant-operations';
import { describeSaveFailure, failureText, type SaveFailureText } from './failure-texts';
import { roleAccessClient } from './role-access-client';

/**
 * `created` tells a new role from a stored one. `changed` is false only when an existing role was
 * sent without a rename and the server answered that it was already so.
 */
export type SaveResult =
  | { ok: true; roleId: string; created: boolean; changed: boolean }
  | { ok: false; error: SaveFailureText };

interface RoleMeta {
  name: string;
  description: string;
}

/** What the server has accepted, which may be only a part. */
interface Saved {
  roleId: string;
  grants?: AccessGrants;
  meta?: RoleMeta;
}

/**
 * `saved` can accompany a failed result: grants accepted before a refused name must still become
 * the baseline.
 */
interface Outcome {
  result: SaveResult;
  saved?: Saved | undefined;
}

const NOT_EDITABLE = failureText(
  'Este rol no se puede editar',
  'Los roles base son de sólo lectura: duplícalo para tener uno propio.',
);

export const NAME_MISSING = failureText(
  'Falta el nombre del rol',
  'Ponle un nombre de al menos 2 letras («Gerente», «Recepción de la tarde»…).',
);

const failed = (error: SaveFailureText): SaveResult => ({ ok: false, error });

const metaOf = ({ name, description }: RoleMeta): RoleMeta => ({ name: name.trim(), description: description.trim() });

/**
 * Name, description and access travel in one request, so a new role is stored whole or not at all
 * as far as the editor knows. The id comes from the server's answer.
 */
async function createRole(session: RoleEditorSession): Promise<Outcome> {
  const [meta, access] = [metaOf(session), toAccessProfile(session.grants)];
  const { name, description } = meta;
  // An empty description spreads nothing, so the key is absent from the body rather than sent as
  // an empty string.
  const answer = await roleAccessClient.createRole({ name, ...(description && { description }), access });
  if (!answer.ok) return { result: failed(describeSaveFailure(answer.failure)) };
  const roleId = answer.data.id;
  // The baseline is taken from what was sent, the trimmed texts and the profile's grants, not from
  // the session's raw values.
  return { result: { ok: true, roleId, created: true, changed: true }, saved: { roleId, grants: access.grants, meta } };
}

/**
 * Sends up to two requests, the access first and then the name and description. Going from `loans`
 * to `hr` and from `Tarde` to `Noche` gives a PUT and then a PATCH; a new name alone gives just
 * the PATCH.
 */
async function changeRole(roleId: string, session: RoleEditorSession): Promise<Outcome> {
  const done = (changed: boolean): SaveResult => ({ ok: true, roleId, created: false, changed });
  const isRenamed = hasMetaChanges(session);
  let saved: Saved | undefined;
  // With nothing changed the access is sent all the same: the server says whether the role was already so.
  if (!isRenamed || !sameGrants(session.grants, session.baseline)) {
    const access = toAccessProfile(session.grants);
    const answer = await roleAccessClient.saveRoleAccess(roleId, access);
    // Returning here keeps the rename from being sent after a failed access save, and without
    // `saved` the whole session stays unsaved.
    if (!answer.ok) return { result: failed(describeSaveFailure(answer.failure)) };
    saved = { roleId, grants: access.grants };
    if (!isRenamed) return { result: done(answer.data.changed), saved };
  }
  const meta = metaOf(session);
  const answer = await roleAccessClient.updateRoleMeta(roleId, meta);
  // A rename counts as a change whatever the access request answered. Spreading an undefined
  // `saved` adds nothing, so `grants` is then absent and its baseline stays.
  if (answer.ok) return { result: done(true), saved: { ...saved, roleId, meta } };
  const error = describeSaveFailure(answer.failure, { meta: true });
  // When the access did go through, the message says so first; otherwise the user would take the
  // whole save as lost.
  const message = saved ? `Lo que ve y puede hacer sí se guardó. ${error.message}`.trim() : error.message;
  return { result: failed({ ...error, message }), saved };
}

/**
 * Moves the baselines of `session` to what the server accepted. It is given the session as it is
 * after the answer, and `grants` itself is left alone, so edits made during the save still differ
 * from the new baseline.
 */
function withSaved(session: RoleEditorSession, { roleId, grants, meta }: Saved): RoleEditorSession {
  // Adopts the trimmed text unless the user typed something else meanwhile. With `Noche` saved, a
  // field holding ` Noche ` becomes `Noche`, but `Noche 2` stays as typed.
  const typedOrSaved = (field: keyof RoleMeta, saved: string) =>
    session[field].trim() === saved ? saved : session[field];
  return {
    ...session,
    roleId,
    sourceName: null,
    ...(grants && { baseline: grants, history: [], residue: [], fromLegacy: false }),
    ...(meta && {
      name: typedOrSaved('name', meta.name),
      description: typedOrSaved('description', meta.description),
      baselineName: meta.name,
      baselineDescription: meta.description,
    }),
  };
}

export async function saveRoleEditor(): Promise<SaveResult> {
  const { session, saving } = useRoleEditorStore.getState();
  // Also covers the case of no open session.
  if (!session?.editable) return failed(NOT_EDITABLE);
  if (saving) return failed(failureText('Guardando…', ''));
  const { roleId } = session;
  // The length matters only when the name will be sent, so changed grants can be saved on a stored
  // role whose untouched name is shorter than the minimum.
  if ((roleId === null || hasMetaChanges(session)) && session.name.trim().length < ROLE_NAME_MIN) {
    useRoleEditorStore.setState({ saveError: NAME_MISSING });
    return failed(NAME_MISSING);
  }

  // The REST client refuses every write while a preview runs.
  stopPreviewFromEditor();
  // Set before the first await, so that a second call made meanwhile finds `saving` true and is
  // refused.
  useRoleEditorStore.setState({ saving: true, saveError: null });
  // There is no try around this because the client answers failures as values. `saving` is cleared
  // only after it, so these two functions must go on returning failures instead of throwing.
  const { result, saved } = await (roleId === null ? createRole(session) : changeRole(roleId, session));

  // Read again after the wait: `session` is the state from before the save and lacks whatever was
  // edited since.
  const current = useRoleEditorStore.getState().session;
  // A role that was opened meanwhile must not take this one's id: its next save would overwrite this one.
  if (current?.opening === session.opening)
    useRoleEditorStore.setState({
      saving: false,
      session: saved ? withSaved(current, saved) : current,
      ...(result.ok ? { savedAt: Date.now() } : { saveError: result.error }),
    });
  return result;
}

export const savedText = (changed: boolean): string => (changed ? 'Rol guardado' : 'Sin cambios: el rol ya estaba así');
