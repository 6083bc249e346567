/*
 * Sends fingerprint uploads through the window request 'fingerprint:upload-to-device' and checks
 * what the simulated doors and the member's row hold afterwards. Each test builds its own branch
 * with setUp, then disturbs one part of it: a person deleted from a door, a lost answer, a
 * terminal that is off or a replica that fails. The envelope shows what the desk is told, while
 * the door state and the row show what was stored. Tests about waiting advance the branch's clock
 * by hand.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { registerFingerprintHandlers } from '@main/api/fingerprint/register-fingerprint-handlers';
import type { SqlRow } from '@main/bridge/types/db.types';
import { createWindowRequests } from '@main/shell/testing/window-requests';
import { templateOf } from '../../../service/devices/simulated-reader';
import { createTerminalSignals } from '../door/terminal-signals';
import { membership, openBranch, soldDays } from '../member-access/testing/branch-with-doors';
import { createFingerprintService } from './fingerprint-service';
import { createFingerprintUpload } from './fingerprint-upload';

/**
 * The same template serves for Ana and for other holders, which is what makes a finger a duplicate
 * in the tests below.
 */
const FINGER = templateOf('ana');

// Undoes the spies on the probe and on the replica, so that a later test doesn't inherit them.
afterEach(() => vi.restoreAllMocks());

/** Ana is on both doors of her branch as 1001, without a fingerprint. */
async function setUp(columns: SqlRow = {}) {
  const branch = await openBranch();
  const { context, registry, clients, access: memberAccess } = branch;
  branch.addMember('Ana', { number: '1001', ...columns });
  const signals = createTerminalSignals(context, { registry });
  const { requests, ask } = createWindowRequests();
  const upload = createFingerprintUpload(context, { registry, clients, signals, memberAccess });
  registerFingerprintHandlers(requests, createFingerprintService(context), upload);
  // Sends only the member and the template. The doors nevertheless store the finger under 1, as
  // the first test checks.
  return { ...branch, signals, upload: (memberId = 'Ana') => ask('fingerprint:upload-to-device', memberId, FINGER) };
}

const refusal = (code: string, text = '') => ({ error: { code, message: expect.stringContaining(text) } });

test("stores the finger on the doors of the member's branch only, registering her again where she was deleted", async () => {
  const { upload, doors, addDoor } = await setUp();
  const otherBranch = await addDoor('norte');
  // Lateral no longer knows 1001, so the upload has to register her there first. That is what
  // `resincronizado: true` reports for this door alone.
  delete doors[1].state.persons['1001'];
  expect((await upload()).data).toMatchObject({
    results: [
      { deviceName: 'Entrada', success: true, resincronizado: false },
      { deviceName: 'Lateral', success: true, resincronizado: true },
    ],
  });
  for (const { state } of doors) expect(state.fingerprints).toEqual({ 1001: { 1: FINGER } });
  // Not even a question may reach a door of another branch.
  expect(otherBranch.requests).toEqual([]);
});

// Columns: status and reason before, whether the second door is on, status and reason after.
// DEVICE_FULL is cleared from any status, but DEVICE_OFFLINE only from REGISTERED, so ERROR keeps
// it. EMPLOYEE_NO_SHARED is not disproved by a stored finger and holds the status back. With one
// door off, the reason stays.
test.each([
  ['REGISTERED', null, true, 'ACTIVE', null],
  ['REGISTERED', 'DEVICE_OFFLINE', true, 'ACTIVE', null],
  ['REGISTERED', 'EMPLOYEE_NO_SHARED', true, 'REGISTERED', 'EMPLOYEE_NO_SHARED'],
  ['INACTIVE', 'DEVICE_FULL', true, 'ACTIVE', null],
  ['ERROR', 'DEVICE_OFFLINE', true, 'ERROR', 'DEVICE_OFFLINE'],
  ['REGISTERED', 'DEVICE_OFFLINE', false, 'ACTIVE', 'DEVICE_OFFLINE'],
  ['INACTIVE', 'DEVICE_FULL', false, 'INACTIVE', 'DEVICE_FULL'],
])('%s with reason %s, second door on: %s, becomes %s with %s', async (status, reason, on, newStatus, newReason) => {
  // Used both to seed the row and to check it. The message is present exactly when the code is, so
  // a reason cleared by half fails the test.
  const columns = (access_control_status: string, code: string | null) => ({
    access_control_status,
    access_control_reason_code: code,
    access_control_reason_message: code && 'Motivo',
  });
  const { upload, doors, row } = await setUp(columns(status, reason));
  doors[1].set({ on });
  expect(await upload()).toMatchObject({ data: { results: [{ success: true }, { success: on }] } });
  expect(row('Ana')).toMatchObject(columns(newStatus, newReason));
});

test.each([
  ['an expired member', membership('EXPIRED', '2026-04-01..2026-04-30')],
  ['a new member', membership('PENDING', null)],
])('%s who paid offline gets the sold days on a door that the upload registers her on', async (_, columns) => {
  const { upload, doors, sync, putSale, windows } = await setUp(columns);
  const days = '2026-06-15..2026-07-14';
  putSale('sale');
  await sync('Ana', soldDays('sale', days));
  // Without this the door would still hold the window from the sync, and the test would say
  // nothing about the days used when the upload registers her anew.
  delete doors[1].state.persons['1001'];
  expect((await upload()).data).toMatchObject({ results: [{ success: true }, { success: true }] });
  expect(windows('1001')).toEqual([days, days]);
});

test('does not give her finger to somebody else who has her number on a door', async () => {
  const { upload, doors, sweep, row } = await setUp();
  // Her number now belongs to another name on this door only.
  doors[1].putPerson('1001', 'Otra Persona');
  expect((await upload()).data).toMatchObject({
    results: [{ success: true }, { success: true, resincronizado: true }],
  });
  await sweep();
  // Read from the row after the sweep instead of assumed to be 1001, since she may have another
  // number by then. The exact comparison below also shows that no finger is left under a second
  // number.
  const number = String(row('Ana').device_employee_no);
  expect(doors[1].state.fingerprints).toEqual({ [number]: { 1: FINGER } });
  for (const door of doors) expect(door.wouldAdmit(number)).toBe(true);
});

test('the count of fingerprints settles a lost answer and one that tells nothing', async () => {
  const { upload, doors, addDoor } = await setUp();
  const third = await addDoor('centro');
  // This door was added after Ana, so she is put on it by hand.
  third.putPerson('1001', 'Ana Nunez');
  // Three kinds of doubt: the first door loses both answers, yet its count proves the finger
  // stored. The second answers 200 with nothing in it and its count stays at 0, so it is
  // unconfirmed. The third refuses twice with 503.
  doors[0].next({ match: 'SetUp', times: 2, loseAnswer: true });
  doors[1].next({ match: 'SetUp', answer: { status: 200, body: {} } });
  third.next({ match: 'SetUp', times: 2, answer: { status: 503, body: {} } });
  expect((await upload()).data).toMatchObject({
    results: [
      { success: true },
      { errorCode: 'FINGERPRINT_UNCONFIRMED', error: expect.stringMatching(/^El terminal no .+ \(antes 0, ahora 0\)/) },
      { errorCode: 'UNKNOWN_ERROR' },
    ],
  });
});

test('a repeated upload that finds its own finger stored is a success', async () => {
  const { upload, doors } = await setUp();
  // The holder named in `errorMsg` is 1001, Ana's own number, so the repeat met the finger that
  // the first request had stored before its answer was lost.
  const StatusList = [{ id: 1, cardReaderRecvStatus: 5, errorMsg: '1001' }];
  doors[0].next({ match: 'SetUp', loseAnswer: true });
  doors[0].next({ match: 'SetUp', answer: { status: 200, body: { FingerPrintStatus: { StatusList } } } });
  expect((await upload()).data).toMatchObject({ results: [{ success: true }, { success: true }] });
});

// 1002 belongs to Luis, so the message can give his name and member number. No member has 9, which
// leaves only the number on the terminal.
test.each([
  ['1002', 'para Luis Núñez (socio 77). Captura otro dedo.'],
  ['9', 'para otra persona (número 9 en el terminal).'],
])('names the holder %s of a duplicate finger', async (holder, text) => {
  const { upload, doors, addMember, row } = await setUp();
  addMember('Luis', { number: '1002', member_number: '77' });
  // Both doors must hold the finger: the duplicate code is returned only when all terminals fail
  // with it. The text comes from the first one, «Entrada».
  for (const { state } of doors) state.fingerprints[holder] = { 1: FINGER };
  expect(await upload()).toMatchObject(refusal('FINGERPRINT_DUPLICATE', `«Entrada» ${text}`));
  expect(row('Ana').access_control_status).toBe('REGISTERED');
});

test('a person who cannot be registered again is told apart from terminals that are off', async () => {
  const { upload, doors } = await setUp();
  // She is on neither door and neither has room, so registering her again fails on both.
  for (const door of doors) door.set({ persons: {}, full: true });
  expect(await upload()).toMatchObject(refusal('PERSON_NOT_ON_DEVICE', ' | Lateral: La persona ya no está registrada'));
  for (const door of doors) door.set({ on: false });
  expect(await upload()).toMatchObject(refusal('UPLOAD_FAILED', 'Entrada: No se pudo conectar'));
});

test('a member without a number waits while a terminal answers or posts, and is queued when none does', async () => {
  const { upload, doors, addMember, signals, clock, queued } = await setUp();
  addMember('Luis');
  doors[0].set({ on: false });
  expect(await upload('Luis')).toMatchObject(refusal('MEMBER_NOT_SYNCED'));
  doors[1].set({ on: false });
  // The door is off and can't be probed, but it has just posted. A post 39 seconds old still
  // counts as a sign of life, one 40 seconds old no longer does, and only then is Luis queued.
  signals.registrar({ eventType: 'heartBeat' }, doors[1].device.ipAddress);
  await clock.advance(39_000);
  expect(await upload('Luis')).toMatchObject(refusal('MEMBER_NOT_SYNCED'));
  expect(await queued()).toEqual([]);
  await clock.advance(1000);
  expect(await upload('Luis')).toMatchObject(refusal('DEVICE_UNREACHABLE', 'Los terminales «Entrada» y «Lateral» no'));
  expect(await queued()).toEqual(['Luis']);
});

test('a terminal too busy to be probed does not count as unreachable', async () => {
  const { upload, addMember, clients, clock } = await setUp();
  addMember('Luis');
  // A probe that never settles stands for a busy terminal: the upload has to reach its verdict by
  // the clock.
  const probe = vi.spyOn(clients, 'probe').mockReturnValue(new Promise(() => {}));
  const answer = upload('Luis');
  // The clock may move only once the probe is under way, or the 3 seconds could pass before
  // anything waits for them.
  await vi.waitFor(() => expect(probe).toHaveBeenCalled());
  await clock.advance(3000);
  expect(await answer).toMatchObject(refusal('MEMBER_NOT_SYNCED'));
});

test('needs a member and a branch with terminals', async () => {
  const { upload, change, context } = await setUp({ preferred_branch_id: 'norte' });
  expect(await upload('nobody')).toMatchObject(refusal('MEMBER_NOT_FOUND'));
  expect(await upload()).toMatchObject(refusal('NO_DEVICES'));
  // Without a branch of her own the upload takes that of the first active terminal, so it now
  // succeeds.
  change('Ana', { preferred_branch_id: null });
  expect(await upload()).toMatchObject({ success: true });
  // Comes last, because from here on the lookup of the member rejects. The failure must arrive as
  // an envelope with its text.
  vi.spyOn(context.replica, 'getOptional').mockRejectedValue(new Error('closed'));
  expect(await upload()).toMatchObject(refusal('FINGERPRINT_UPLOAD_ERROR', 'closed'));
});
