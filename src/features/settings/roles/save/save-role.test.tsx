/*
 * Runs `saveRoleEditor` on the real editor store against a fake server, checking which requests
 * leave and what still counts as unsaved. Each test starts with role `r1`, named `Tarde`, with
 * `loans` on; it then edits through the store's actions, usually saves, and reads the session
 * back. The store is shared by the tests, so opening the role again in `beforeEach` is what
 * separates them.
 */
import { beforeEach, expect, test } from 'vitest';
import { useAuthStore } from '@/common/session/session';
import { installFakeServer, refusal } from '@/common/testing/fake-server';
import { signInWith } from '@/common/testing/fake-session';
import { hasUnsavedChanges } from '../model/editor-session';
import { startPreviewFromEditor, useRoleEditorStore } from '../model/editor-store';
import { saveRoleEditor } from './save-role';

const [CREATE, PUT, PATCH] = [
  'POST /permissions/roles',
  'PUT /permissions/roles/r1/access',
  'PATCH /permissions/roles/r1',
];

const { open, apply, undo, setMeta } = useRoleEditorStore.getState();
/**
 * Reads the store at each call, because a save or an edit can put another session object there;
 * one kept from before would show old values.
 */
const edited = () => useRoleEditorStore.getState().session!;
const openRole = (roleId: string | null, name: string) =>
  open({ roleId, name, description: '', editable: true, renamable: true, grants: { loans: 'on' } });

beforeEach(() => openRole('r1', 'Tarde'));

// In the first row the name differs only by a trailing space, which doesn't count as a rename, so
// the grants go alone. The last row shows that an unchanged role still sends its access, and that
// `changed` is then the server's answer.
test.each([
  ['the grants', { hr: 'on' }, 'Tarde ', [PUT], true],
  ['the name', { loans: 'on' }, 'Noche', [PATCH], true],
  ['both', { hr: 'on' }, 'Noche', [PUT, PATCH], true],
  ['nothing', { loans: 'on' }, 'Tarde', [PUT], false],
] as const)('changing %s sends what it must, after the preview has ended', async (_, grants, name, calls, changed) => {
  const requests = installFakeServer({ [PUT]: () => ({ changed }), [PATCH]: () => ({}) });
  signInWith('all');
  apply(grants);
  setMeta({ name });
  // Proves that a preview was running; without it, the null preview expected at the end would show
  // nothing.
  expect(startPreviewFromEditor()).toBe(true);
  expect(await saveRoleEditor()).toEqual({ ok: true, roleId: 'r1', created: false, changed });
  expect(requests.map((request) => request.name)).toEqual(calls);
  expect([useAuthStore.getState().preview, hasUnsavedChanges(edited())]).toEqual([null, false]);
});

test('a new role needs a name, and is a stored one after its first save', async () => {
  const requests = installFakeServer({ [CREATE]: () => ({ id: 'r2' }) });
  // Trimmed, this name has one letter, below the minimum of two. The save stops before any
  // request, which is why only one is counted further down.
  openRole(null, ' a ');
  expect(await saveRoleEditor()).toMatchObject({ error: { title: 'Falta el nombre del rol' } });
  setMeta({ name: ' Noche ', description: ' ' });
  await saveRoleEditor();
  expect(requests).toMatchObject([{ key: expect.any(String) }]);
  // The name is sent trimmed, and the blank description is left out of the body altogether.
  expect(requests[0]!.body).toEqual({ name: 'Noche', access: { rev: 4, grants: { loans: 'on' } } });
  expect(useRoleEditorStore.getState()).toMatchObject({ saveError: null, session: { roleId: 'r2', name: 'Noche' } });
});

test('a refused name after saved grants leaves only the name unsaved', async () => {
  installFakeServer({
    [PUT]: () => ({ changed: true }),
    [PATCH]: () => refusal(409, 'Ya existe.', { code: 'NOMBRE_DE_ROL_REPETIDO' }),
  });
  apply({ hr: 'on' });
  setMeta({ name: 'Cajero' });
  await saveRoleEditor();
  // The two halves part here: the grants have become the baseline and their undo history is gone,
  // while the typed name stays beside the old `baselineName`.
  expect(useRoleEditorStore.getState()).toMatchObject({
    saving: false,
    savedAt: null,
    saveError: { message: 'Lo que ve y puede hacer sí se guardó. Ya existe.' },
    session: { name: 'Cajero', baselineName: 'Tarde', baseline: { hr: 'on' }, history: [] },
  });
});

test('without an answer the save is uncertain, is not repeated, and the edits stay unsaved', async () => {
  const requests = installFakeServer({});
  apply({ hr: 'on' });
  expect(await saveRoleEditor()).toMatchObject({ ok: false, error: { uncertain: true } });
  expect([requests.length, hasUnsavedChanges(edited())]).toEqual([1, true]);
});

test('what is edited during a save stays unsaved, and a second save is refused meanwhile', async () => {
  const requests = installFakeServer({ [PATCH]: () => ({}) });
  setMeta({ name: 'Noche' });
  // Not awaited on purpose: the function runs as far as its first await, so it has already taken
  // its session and set `saving` when the edits below are made.
  const saving = saveRoleEditor();
  setMeta({ name: 'Noche 2' });
  apply({ hr: 'on' });
  expect(await saveRoleEditor()).toMatchObject({ error: { title: 'Guardando…' } });
  await saving;
  // Only the rename was sent: the grants were edited after the save had taken its session, and the
  // second save was refused before sending.
  expect(requests).toHaveLength(1);
  expect(edited()).toMatchObject({
    name: 'Noche 2',
    baselineName: 'Noche',
    grants: { hr: 'on' },
    baseline: { loans: 'on' },
  });
});

test("a role opened during a save doesn't take the saved role's id", async () => {
  installFakeServer({ [PUT]: () => ({ changed: true }) });
  apply({ hr: 'on' });
  const saving = saveRoleEditor();
  openRole('r9', 'Otro');
  await saving;
  expect([edited().roleId, edited().baseline]).toEqual(['r9', { loans: 'on' }]);
});

test('undo goes back fifty changes at most, and equal grants are no change', () => {
  // The added `loans.active` makes no difference to what is granted, so no undo step is stored.
  apply({ loans: 'on', 'loans.active': 'on' });
  expect(edited().history).toEqual([]);
  // The 51 changes alternate from `hr` to `members` and end on `hr`. With fifty steps kept, the
  // opening state `loans` falls out, and the oldest one left is the result of the first change,
  // `hr`. The ten surplus undos do nothing.
  for (let change = 0; change < 51; change++) apply(change % 2 ? { members: 'on' } : { hr: 'on' });
  for (let step = 0; step < 60; step++) undo();
  expect(edited().grants).toEqual({ hr: 'on' });
});
