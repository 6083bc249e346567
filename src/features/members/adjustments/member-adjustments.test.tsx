/*
 * Drives the adjustment dialog and the history card in a browser against a fake server, from the
 * filled field to the request, the message and the resync. Account plays the page around the
 * dialog: it holds the expiration and the open state, and hands what is submitted to the real
 * hook. Through moveExpiration a test changes that date from outside while the dialog is open. The
 * main rule checked is that an operation keeps its id and key until an answer settles it. The
 * card's tests start from stored rows instead.
 */
import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { OFFLINE_REASON } from '@/common/server/use-online-only-action';
import { installFakeServer, lostAnswer } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectText } from '@/common/testing/screen-actions';
import { ExpiryAdjustmentDialog } from './public/expiry-adjustment-dialog';
import { MemberAdjustmentsCard } from './public/member-adjustments-card';
import { useSubmitExpiryAdjustment } from './public/use-submit-expiry-adjustment';
import { appliedTo, post, revertedFor, watchResyncs } from './testing/adjustment-answers';

/**
 * A locator searches anew at each use, so it can be declared before anything is rendered.
 */
const date = page.getByLabelText('Nueva fecha de vencimiento');

/** As the sync would. */
let moveExpiration: (day: string) => void;

/**
 * until is just the starting value, as a full timestamp; moveExpiration later sets plain days, so
 * the dialog has to cope with both forms.
 */
function Account({ until = '2025-03-10T00:00:00.000Z' as string | null }) {
  const [expirationDate, setExpirationDate] = useState(until);
  // Publishes the setter on mount, so moveExpiration works only after renderScreen. Without void
  // the effect would return the setter, and React would call it as a cleanup.
  useEffect(() => void (moveExpiration = setExpirationDate), []);
  const [open, setOpen] = useState(true);
  const { submitExpiryAdjustment, isPending } = useSubmitExpiryAdjustment();
  const member = { memberId: 'ana', startDate: '2025-03-01', birthDate: null, expirationDate };
  return (
    <>
      <button onClick={() => setOpen(true)}>Ajustar</button>
      <ExpiryAdjustmentDialog
        {...{ ...member, open, isPending }}
        onOpenChange={setOpen}
        onSubmit={submitExpiryAdjustment}
      />
    </>
  );
}

test('a grant keeps its key after a lost answer, and gets a new one at the next opening or when nobody got days', async () => {
  // The test replaces this entry between presses to change the server's next answer, hence the
  // wider type.
  const answers = { [post('/apply')]: lostAnswer as () => unknown };
  const requests = installFakeServer(answers);
  const resyncs = watchResyncs();
  await renderScreen(<Account />);
  await expect.element(date).toBeRequired();
  await date.fill('2025-03-15');
  await expectText('Se le sumarán 5 días.');
  await button('Guardar').click();
  await expectText('No hay conexión con el servidor.');

  answers[post('/apply')] = () => appliedTo(['ana']);
  await button('Guardar').click();
  await expectText('Se sumaron 5 días. Vence el 15/03/2025.');
  const { operationId } = requests[0]!.body;
  const sent = {
    key: `${operationId}:/apply`,
    body: { operationId, memberIds: ['ana'], days: 5, reasonCode: 'COURTESY' },
  };
  // Two presses, one key and one body: the server can tell that the second is a repeat and not a
  // further 5 days.
  expect(requests.map(({ key, body }) => ({ key, body }))).toEqual([sent, sent]);
  // One resync for two requests: the lost answer must not cause any.
  expect(resyncs()).toEqual([['ana']]);

  // The request succeeds here, yet nobody is served. The dialog must stay open with its date, and
  // the operation still counts as settled.
  answers[post('/apply')] = () => appliedTo([], { skipped: [{ reason: 'FROZEN' }] });
  await button('Ajustar').click();
  await expect.element(date).toHaveValue('');
  await date.fill('2025-03-11');
  await button('Guardar').click();
  await expectText('No se pudieron sumar los días: el socio quedó fuera (con la membresía congelada).');
  await expect.element(date).toHaveValue('2025-03-11');
  expect(requests[2]!.body.operationId).not.toBe(operationId);

  // Nobody got days, so another attempt isn't the same operation.
  await page.getByLabelText('Motivo').click();
  await page.getByRole('option', { name: 'Otro' }).click();
  await button('Guardar').click();
  await expect.poll(() => requests[3]?.body.reasonCode).toBe('OTHER');
  expect(requests[3]!.body.operationId).not.toBe(requests[2]!.body.operationId);
});

test.each([
  ['its own result: the second press repeats it', '2025-03-15', 5],
  ['another change: the days follow it', '2025-03-13', 2],
])('after a lost answer, the sync brings %s', async (_, arrived, days) => {
  const requests = installFakeServer({ [post('/apply')]: lostAnswer });
  await renderScreen(<Account />);
  await date.fill('2025-03-15');
  await button('Guardar').click();
  await expectText('No hay conexión con el servidor.');
  // The chosen date stays 2025-03-15 while the expiration moves under it. If it moves to that same
  // day, the text must still say 5 days and not 0; if it moves to 2025-03-13, 2 days are left.
  // flushSync renders the change before the next step.
  flushSync(() => moveExpiration(arrived));
  await expectText(`Se le sumarán ${days} días.`);
  await button('Guardar').click();
  await expect.poll(() => requests.map(({ body }) => body.days)).toEqual([5, days]);
  // The key stays even where the days went from 5 to 2. If the first press did reach the server,
  // it refuses the known key with another body instead of adding 2 more days.
  expect(requests[1]!.key).toBe(requests[0]!.key);
});

test.each([
  [false, 'Se quitaron 3 días. Vence el 07/03/2025.', [['ana']]],
  [true, 'Esa sanción ya estaba aplicada.', []],
])('a sanction needs its note; already applied: %s', async (alreadyApplied, text, resynced) => {
  // Both cases get the same answer but for alreadyApplied, so the notice of a lapsed membership
  // must appear in either, while only a new sanction resyncs.
  const result = {
    memberId: 'ana',
    alreadyApplied,
    daysRemoved: 3,
    newExpirationDate: '2025-03-07',
    leftExpired: true,
  };
  const requests = installFakeServer({ [post('/apply-penalty')]: () => result });
  const resyncs = watchResyncs();
  await renderScreen(<Account />);
  // Filled while still granting, to show that changing the mode empties the date instead of
  // judging it as a deduction.
  await date.fill('2025-03-15');
  await page.getByRole('radio', { name: 'Quitar días' }).click();
  await expect.element(date).toHaveValue('');
  await date.fill('2025-03-07');
  await expectText('Quedará vencida');
  // Long enough with its spaces but a single character without them, so the minimum must be
  // measured on the trimmed note.
  await page.getByLabelText('Nota').fill('          x');
  await expectText('Escribe al menos 10 caracteres');
  await expect.element(button('Quitar 3 días')).toBeDisabled();
  await page.getByLabelText('Nota').fill(' Prestó su acceso ');
  await button('Quitar 3 días').click();
  await expectText(text);
  await expectText('La membresía quedó vencida');
  // days goes out as a positive 3: the path makes it a removal, not a sign. The note loses its
  // outer spaces.
  expect(requests.map(({ body }) => body)).toEqual([
    { operationId: expect.any(String), memberId: 'ana', days: 3, reasonNote: 'Prestó su acceso' },
  ]);
  expect(resyncs()).toEqual(resynced);
});

test('without the right there is no way to take days, and offline none to give them', async () => {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  await renderScreen(<Account />, {
    grants: { members: 'on', 'members.detail': 'on', 'members.detail.add_days': 'on' },
  });
  await date.fill('2025-03-15');
  await expectText(OFFLINE_REASON);
  await expect.element(button('Guardar')).toBeDisabled();
  // query() answers at once without waiting, so it comes after the checks that show the dialog is
  // up.
  expect(page.getByRole('radio').query()).toBeNull();
});

test('a member without an expiration has nothing to adjust', async () => {
  await renderScreen(<Account until={null} />);
  await expectText('no hay nada que ajustar');
  expect(button('Guardar').query()).toBeNull();
});

/**
 * The rows mix two spellings of a timestamp, so newest first needs parsed times. a1 names no
 * reason and is expected as "Otro"; a3 belongs to another member and must be left out.
 */
const history: ScreenOptions['rows'] = {
  users: [{ id: 'jefa', name: 'Lucía', last_name: '' }],
  membershipAdjustments: [
    {
      id: 'a1',
      member_id: 'ana',
      days: 1,
      created_at: '2025-03-09T18:00:00.000Z',
      reverted_at: '2025-03-10 18:00:00Z',
    },
    // Later, although its text sorts first.
    {
      id: 'a2',
      member_id: 'ana',
      days: -5,
      reason_code: 'PENALTY',
      created_at: '2025-03-09 19:00:00Z',
      performed_by: 'jefa',
    },
    { id: 'a3', member_id: 'beto', days: 9 },
  ],
};

test('the card shows a sanction with its own sign, newest first, and undoes it', async () => {
  installFakeServer({ [post('/a2/revert')]: () => revertedFor(['ana']) });
  const resyncs = watchResyncs();
  await renderScreen(<MemberAdjustmentsCard memberId="ana" />, { rows: history });
  const rows = page.getByRole('listitem');
  // The sign is a true minus, not a hyphen. The anchors show that nothing precedes the days and
  // that the undo button ends the row.
  await expect.element(rows.first()).toHaveTextContent(/^−5 días · Sanción por reglamento.*09\/03\/2025LucíaDeshacer$/);
  await expect.element(rows.last()).toHaveTextContent(/^\+1 día · Otro.*Revertido$/);
  // Only the sanction matches, as the reverted row offers no undo. Once the confirmation opens,
  // its button has the same name, so the next click searches inside the alertdialog.
  await button('Deshacer').click();
  await expectText('Se le devolverán 5 días a la vigencia del socio.');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Deshacer' }).click();
  await expectText('Ajuste deshecho');
  expect(resyncs()).toEqual([['ana']]);
});

test('a history that cannot be read is reported, not hidden', async () => {
  // Keeps the expected warning out of the test output.
  vi.spyOn(console, 'warn').mockReturnValue();
  await renderScreen(<MemberAdjustmentsCard memberId="ana" />, { unreadable: ['membershipAdjustments'] });
  await expectText('No se pudieron leer los ajustes de este socio.');
});
