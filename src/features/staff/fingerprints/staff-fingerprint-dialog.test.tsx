/*
 * Drives the fingerprint dialog on a rendered screen, with a fake bridge for the reader and the
 * terminals, a fake server and a local replica. The bridge answers well by default, and a test
 * queues a single bad answer with a `Once` mock, so the retry that follows succeeds. Creating a
 * record takes two moves: the fake server receives the request, and the test then calls
 * `replica.sync` to play the arrival of the row that the dialog waits for. A flow has reached its
 * end when the button for the requested capture appears.
 */
import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import {
  endFingerprintRequest,
  forgetFingerprintRequests,
  useRequestedFingerprint,
} from '@/common/people/fingerprint-request';
import { installFakeBridge } from '@/common/testing/fake-bridge';
import { installFakeServer, lostAnswer } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectText } from '@/common/testing/screen-actions';
import { errorResult, okResult } from '@main/bridge/envelope';
import { EmployeeFingerprintDialog } from './public/staff-fingerprint-dialog';

const READY = { isRunning: true, deviceConnected: true, deviceBusy: false, unsupportedPlatform: false };

/**
 * Plays the page around the dialog: it holds the open state, can open it again, and shows a button
 * while a capture is requested. Clicking that button ends the request, as a finished capture
 * would.
 */
function Opened({ branchId }: { branchId: string | null }) {
  const [open, setOpen] = useState(true);
  const employee = { user: { id: 'eva', name: 'Eva', lastName: 'Luna' }, branchId };
  const requested = useRequestedFingerprint();
  return (
    <>
      <button onClick={() => setOpen(true)}>Abrir</button>
      <EmployeeFingerprintDialog open={open} onOpenChange={setOpen} employee={employee} />
      {requested && (
        <button onClick={() => endFingerprintRequest(requested.memberId)}>Huella de {requested.memberName}</button>
      )}
    </>
  );
}

/**
 * Without options the employee has no branch and the one active terminal belongs to `b1`. The
 * mocks are returned together with the screen, so a test can queue answers after rendering and
 * before its first click.
 */
async function open({ branchId = null, ...options }: ScreenOptions & { branchId?: string | null } = {}) {
  // Requests are kept outside the component, so one left over would show its button in the next
  // test.
  onTestFinished(forgetFingerprintRequests);
  const presence = (state: string) => okResult([{ deviceId: 'door', state }]);
  const bridge = {
    getStatus: vi.fn(async () => okResult(READY as object)),
    restartService: vi.fn(async () => okResult({})),
    refreshTerminalStatus: vi.fn(async () => presence('ONLINE')),
    syncMember: vi.fn(async (_id: string): Promise<unknown> => okResult({})),
    listDevices: vi.fn(async () => okResult([{ isActive: true, branchId: 'b1' }])),
    presence,
  };
  const { getStatus, restartService, refreshTerminalStatus, syncMember, listDevices } = bridge;
  installFakeBridge({
    fingerprint: { getStatus, restartService },
    accessControl: { refreshTerminalStatus, syncMember, listDevices },
  });
  return { ...bridge, ...(await renderScreen(<Opened branchId={branchId} />, options)) };
}

/**
 * Visible once `register` has got a good answer from the terminals and requested the capture.
 */
const capture = button('Huella de Eva Luna');

test('creates nothing before the reader and a terminal answer; a stopped reader is restarted', async () => {
  const requests = installFakeServer({});
  const desk = await open();
  desk.getStatus.mockResolvedValueOnce(okResult({ ...READY, isRunning: false }));
  // Queued now but used by the second attempt: the first one stops at the reader and doesn't ask
  // the terminals. The second finds the reader ready and meets this answer.
  desk.refreshTerminalStatus.mockResolvedValueOnce(desk.presence('LINK_DOWN'));
  await button('Continuar').click();
  await expectText('El servicio de huellas no está en marcha. Puedes reintentar sin cerrar la aplicación.');
  // The restart waits for the user's next attempt; finding the service stopped doesn't trigger it.
  expect(desk.restartService).not.toHaveBeenCalled();
  await button('Reintentar').click();
  await expectText(/El terminal de acceso no está disponible \(Sin cable\)\. Revisa el cable/);
  await expectText('No se ha creado ningún registro todavía.');
  expect(desk.restartService).toHaveBeenCalledOnce();
  // Two failed attempts have sent nothing at all to the server.
  expect(requests).toEqual([]);
});

test('creates one access record however often it has to be asked for, and captures once the terminals have it', async () => {
  const create = vi.fn((): unknown => ({}));
  const requests = installFakeServer({ 'POST /members': create });
  const { replica, syncMember } = await open();
  // The first creation reaches the server but its answer is lost, so the dialog can't tell whether
  // the record exists.
  create.mockImplementationOnce(lostAnswer);
  await button('Continuar').click();
  await expectText(/puede que el registro de acceso sí se haya creado/);
  await button('Continuar').click();
  await vi.waitFor(() => expect(requests).toHaveLength(2));
  const body = requests[0]!.body as { id: string };
  // Equal bodies include equal ids: the id is remembered per user until the record is found, so
  // the repetition can't make a second one.
  expect(requests[1]!.body).toEqual(body);
  // The employee has no branch, so `b1` comes from the active terminal in `listDevices`.
  expect(body).toMatchObject({ userId: 'eva', status: 'ACTIVE', branchId: 'b1' });

  // Has to be queued before the row arrives, because the dialog sends the record to the terminals
  // as soon as the replica has it.
  syncMember.mockResolvedValueOnce(errorResult('DEVICE_OFFLINE', 'El terminal no contestó.'));
  await replica.sync({ members: [{ id: body.id, user_id: 'eva' }] });
  await expectText('Registro de acceso creado para Eva Luna');
  await expectText('Detalle: El terminal no contestó.');
  await button('Reintentar sincronización').click();
  await expect.element(capture).toBeVisible();
  // Two calls with the same id: the one that found the terminal offline, and the retry from the
  // second dialog.
  expect(syncMember.mock.calls).toEqual([[body.id], [body.id]]);

  await capture.click();
  await expect.element(capture).not.toBeInTheDocument();
  await button('Abrir').click();
  await button('Continuar').click();
  await expect.element(capture).toBeVisible();
  // Opened again, the dialog finds the row in the replica and goes straight to the terminals, so
  // the count stays at two.
  expect(requests).toHaveLength(2);

  await capture.click();
  // A row with `deleted_at` no longer counts as the employee's record. The remembered id was
  // dropped when the record was found, so the next creation must use a new one.
  await replica.sync({ members: [{ id: body.id, deleted_at: '2026-03-09T18:00:00Z' }] });
  await button('Abrir').click();
  await button('Continuar').click();
  await vi.waitFor(() => expect(requests).toHaveLength(3));
  const another = requests[2]!.body as { id: string };
  expect(another.id).not.toBe(body.id);
  await replica.sync({ members: [{ id: another.id, user_id: 'eva' }] });
  await expect.element(capture).toBeVisible();
});

test('a terminal that refuses is not called silent', async () => {
  const members = [{ id: 'm1', user_id: 'eva', preferred_branch_id: 'b1' }];
  const { syncMember } = await open({ rows: { members } });
  // The outer error has an empty message; the reason sits in the result of the single terminal,
  // and that is the text expected as the detail.
  const results = [{ success: false, errorCode: 'INVALID_CREDENTIALS', errorMessage: 'Credenciales inválidas.' }];
  syncMember.mockResolvedValueOnce({ ...errorResult('SYNC_FAILED', ''), data: { summary: { results } } });
  await button('Continuar').click();
  await expectText('Detalle: Credenciales inválidas.');
  // Neither the title for a silent terminal nor the advice to check that it is switched on may
  // appear when it did answer.
  expect(document.body.textContent).not.toMatch(/no respondió|encendido/);
});

/**
 * Gives `b2` a name in the replica, for the text that tells the user which branch it is.
 */
const NORTE = { branches: [{ id: 'b2', name: 'Norte' }] };

// The session belongs to `b3`, which neither row expects: the employee's branch comes first, then
// that of the active terminals, and the session's own is the last resort.
test.each([
  ['of the employee', 'b2', 'b2'],
  ['of the terminals, for an employee without one', null, 'b1'],
])('a manager of another branch creates the access record in the branch %s', async (_, branchId, expected) => {
  const requests = installFakeServer({ 'POST /members': () => ({}) });
  const currentGymContext = { gymId: 'g1', branchId: 'b3', role: null };
  const { replica } = await open({ branchId, rows: NORTE, session: { currentGymContext } });
  await button('Continuar').click();
  // The match also fixes the length of the list, so exactly one request must have been sent.
  await vi.waitFor(() => expect(requests).toMatchObject([{ body: { branchId: expected } }]));
  const { id } = requests[0]!.body as { id: string };
  await replica.sync({ members: [{ id, user_id: 'eva' }] });
  await expect.element(capture).toBeVisible();
});

test("an older access record moves to the employee's branch, which is named when its terminals aren't here", async () => {
  const members = [{ id: 'm1', user_id: 'eva', preferred_branch_id: 'b1' }];
  const { replica, syncMember } = await open({ branchId: 'b2', rows: { ...NORTE, members } });
  const refusal = errorResult('NO_ACTIVE_DEVICES', 'No active access control devices found for branch b2');
  // The expectation runs inside the mock, at the moment when the terminals are asked. It shows
  // that the new branch is already written by then, which a check after the click couldn't tell.
  syncMember.mockImplementationOnce(async () => {
    expect(await replica.select('SELECT * FROM members')).toMatchObject([{ preferred_branch_id: 'b2' }]);
    return refusal;
  });
  await button('Continuar').click();
  await expectText('Su sucursal es Norte, y esta computadora no tiene terminales activos de ahí.');
  expect(document.body.textContent).not.toMatch(/No active|no respondió/);
  // The refusal was queued for one call, so this second sending gets the default good answer.
  await button('Reintentar sincronización').click();
  await expect.element(capture).toBeVisible();
});
