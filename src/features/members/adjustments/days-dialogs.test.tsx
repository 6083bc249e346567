/*
 * Runs the two dialogs that give days, one for chosen members and one for a closure, against a
 * fake server that records each request. The tests follow a grant from the form through preview
 * and confirmation to its result, and check both the words on screen and the keys and bodies sent.
 * Paged grants are held at their second page by a deferred answer, so that stopping, closing and
 * failing can be tried in mid-run. Two helpers, Grant and startPagedGrant, set up most of these
 * scenes.
 */
import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { setPreviewLabel } from '@/common/preview/preview-writes';
import type { BulkApplyPage } from '@/common/rules/membership/adjustments';
import { OFFLINE_REASON } from '@/common/server/use-online-only-action';
import { deferred } from '@/common/testing/deferred';
import { installFakeServer, lostAnswer, refusal } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field } from '@/common/testing/screen-actions';
import { ClosureDaysDialog } from './public/closure-days-dialog';
import { GrantCourtesyDaysDialog } from './public/grant-courtesy-days-dialog';
import { appliedTo, post, watchResyncs } from './testing/adjustment-answers';

/**
 * Looks at the ARIA attribute and not at the native one, which these buttons need not carry.
 */
const expectDisabled = (name: string) => expect.element(button(name)).toHaveAttribute('aria-disabled', 'true');
/** The answers' new expirations are long past. */
const STILL_EXPIRED = '2 socios siguen con la membresía vencida';
const includeLapsed = page.getByRole('checkbox');

/**
 * Opens the dialog for members m0, m1 and so on, all expiring on 2025-01-31. The outer button
 * opens it again after it was closed.
 */
function Grant({ count }: { count: number }) {
  const [open, setOpen] = useState(true);
  const targets = Array.from({ length: count }, (_, at) => ({ memberId: `m${at}`, expirationDate: '2025-01-31' }));
  return (
    <>
      <button onClick={() => setOpen(true)}>Abrir</button>
      <GrantCourtesyDaysDialog open={open} onOpenChange={setOpen} targets={targets} />
    </>
  );
}

async function fillClosure(from: string, to: string) {
  await field('Cerrado desde').fill(from);
  await field('Hasta').fill(to);
}

test('the dates set the days until they are typed, and half a period stops the grant', async () => {
  await renderScreen(<Grant count={1} />);
  await fillClosure('2025-03-10', '2025-03-12');
  // Both ends count: the 10th, 11th and 12th.
  await expect.element(field('Días a sumar')).toHaveValue(3);
  await includeLapsed.click();
  // From here on the typed number rules. The period that ends on the 14th would give 5 days, yet
  // 30 stays.
  await field('Días a sumar').fill('30');
  await field('Hasta').fill('');
  await expectText('Revisa el periodo');
  await expectDisabled('Otorgar días');
  await field('Hasta').fill('2025-03-14');
  // 30 days after 31 January: 28 reach the end of February 2025, and 2 more give 2 March.
  await expectText('Su vencimiento pasaría de 2025-01-31 a 2025-03-02.');
  await expect.element(includeLapsed).not.toBeChecked();
  // Empty, not a whole number, and one above the maximum.
  for (const days of ['', '1.5', '366']) {
    await field('Días a sumar').fill(days);
    await expectText('Entre 1 y 365 días');
  }
  await expectDisabled('Ver a quién afecta');
});

test('a closure is never saved without the days that were typed, nor in the year 26', async () => {
  await renderScreen(<Grant count={1} />);
  // A fill needs a complete date, so half a date must be typed by key. The click lands near the
  // left edge to begin at the first part of the field, and the blur ends the entry.
  const type = async (name: string, keys: string) => {
    await field(name).click({ position: { x: 14, y: 20 } });
    await userEvent.keyboard(keys);
    (document.activeElement as HTMLElement).blur();
  };
  // Only one part is typed, so the complaint is about the date itself and not about the period.
  await type('Cerrado desde', '05');
  await expectText(/^Esa fecha no existe/);
  await expectDisabled('Otorgar días');
  await expectNoText('Revisa el periodo');

  // Day and month are equal, so the result is the same whichever the browser puts first. The two
  // digits left for the year make it the year 26.
  for (const name of ['Cerrado desde', 'Hasta']) await type(name, '050526');
  await expectText(/^Escribe el año con cuatro cifras/);
  await expectDisabled('Otorgar días');

  await fillClosure('2026-03-10', '2026-03-12');
  await expect.element(field('Días a sumar')).toHaveValue(3);
  await expectNoText(/^Escribe el año con cuatro cifras/);
  await expect.element(button('Otorgar días')).toBeEnabled();
});

// Up to 200 members are previewed by list; 201 go to the bulk path.
test.each([
  [2, '/preview'],
  [201, '/preview-bulk'],
])('each preview of %i members has its own key; only the note keeps it; a late one is dropped', async (count, path) => {
  const slow = deferred();
  const requests = installFakeServer({
    async [post(path)]({ body }) {
      // Only the preview for 3 days is held back; the first one, for 1 day, answers at once.
      if (body.days === 3) await slow.promise;
      return { eligible: 1, skipped: { FROZEN: 1, NO_HISTORY: 0 } };
    },
  });
  await renderScreen(<Grant count={count} />);
  await button('Ver a quién afecta').click();
  await expectText('1 queda fuera: con la membresía congelada — su reloj');
  await field('Nota (opcional)').fill('Bomba');
  await expectText('Se sumarán 1 día a 1 socio.');

  await field('Días a sumar').fill('3');
  await expectNoText('queda fuera');
  await button('Ver a quién afecta').click();
  // The form moves on to 4 days while the answer for 3 is still out. That answer describes a form
  // that is gone, so it must not appear.
  await field('Días a sumar').fill('4');
  slow.resolve();
  await expect.element(button('Ver a quién afecta')).toBeEnabled();
  await expectNoText('queda fuera');
  expect(requests[1]!.key).not.toBe(requests[0]!.key);
  // The bulk preview leaves the note out of its body.
  expect(requests[1]!.body.reasonNote).toBe(count === 2 ? 'Bomba' : undefined);
});

test('26 members are confirmed first; the result leads to their e-mail', async () => {
  const requests = installFakeServer({
    [post('/apply')]: () => appliedTo(['m0', 'm1'], { skipped: [{ reason: 'NO_HISTORY' }], failed: [{ error: 'x' }] }),
    [post('/batches/lote/notify')]: () => ({ sent: 1, withoutEmail: 1, failed: 0 }),
  });
  await renderScreen(<Grant count={26} />);
  await button('Otorgar días').click();
  await expectText('¿Otorgar 1 día a 26 socios?');
  // Nothing is sent before the confirmation.
  expect(requests).toEqual([]);
  // The double click must still give the days once: the count of two requests further down is one
  // grant and one notice.
  await button('Sí, otorgar días').dblClick();
  await expectText('2 socios recibieron los días.');
  await expectText(STILL_EXPIRED);
  await expectText('1 quedó fuera: sin historial de membresía.');
  await expectText('1 falló.');

  await button('Avisar a los socios').click();
  await button('Enviar aviso').click();
  await expectText('1 no tienen correo capturado.');
  expect(requests).toHaveLength(2);
  // The key is made from the batch id, so notifying the same batch again carries the same key. The
  // {{dias}} mark is sent unfilled.
  expect(requests[1]).toMatchObject({
    key: 'notify:lote',
    body: { body: expect.stringContaining('{{dias}} días a tu membresía (cierre por mantenimiento).') },
  });
});

// One member fewer than in the test above, and no confirmation is asked.
test('25 members get their days at once; when none did, there is no batch to see or notify', async () => {
  installFakeServer({ [post('/apply')]: () => appliedTo([]) });
  await renderScreen(<Grant count={25} />);
  await button('Otorgar días').click();
  await expectText('Ningún socio recibió días');
  await expectNoText('Ver este lote');
  await expectNoText('Avisar a los socios');
});

test('"Ver como" sends no grant and says why', async () => {
  const requests = installFakeServer({});
  await renderScreen(<Grant count={1} />);
  setPreviewLabel('Cajero');
  // The label outlives the rendered screen, so it is reset even when an expectation fails;
  // otherwise later tests would send nothing either.
  onTestFinished(() => setPreviewLabel(null));
  await button('Otorgar días').click();
  await expectText('como «Cajero»');
  expect(requests).toEqual([]);
});

test('more than 200 members need the right to give closure days', async () => {
  // The right to add days to many members is there, but it covers no more than 200.
  await renderScreen(<Grant count={201} />, { grants: { members: 'on', 'members.add_days_many': 'on' } });
  await expectText('Has seleccionado 201 socios y el máximo por operación es 200.');
  await expectDisabled('Otorgar días');
});

/** Starts a grant to 201 members and leaves it with its second page in flight. */
async function startPagedGrant() {
  const second = deferred<BulkApplyPage>();
  const requests = installFakeServer({
    // The first page serves m0 and points to "p2"; any request with a cursor waits until the test
    // answers.
    [post('/apply-bulk')]: ({ body }) => (body.cursor ? second.promise : appliedTo(['m0'], { nextCursor: 'p2' })),
  });
  const resyncs = watchResyncs();
  await renderScreen(<Grant count={201} />);
  await button('Otorgar días').click();
  // One short of the real number, so the confirmation stays disabled.
  await field('Escribe el número de socios para confirmar').fill('200');
  await expect.element(button('Sí, otorgar días')).toBeDisabled();
  await field('Escribe el número de socios para confirmar').fill('201');
  await button('Sí, otorgar días').click();
  await expectText('Aplicando… 1 de 201 socios.');
  // By now the first page is counted and the second is in flight, which the callers depend on.
  return { answerSecond: second.resolve, requests, resyncs };
}

test('"Detener" ends a paged grant after the page in flight, and the terminals follow each page', async () => {
  const { answerSecond, requests, resyncs } = await startPagedGrant();
  expect(resyncs()).toEqual([['m0']]);
  await button('Detener').click();
  // This answer offers a third page, "p3", but the two keys below show that it isn't requested.
  // Its members still count: 1 and 2 make 3.
  answerSecond(appliedTo(['m1', 'm2'], { nextCursor: 'p3' }));
  await expectText('Se interrumpió con 3 socios atendidos');
  await expectNoText('Agregar días');
  const { operationId } = requests[0]!.body;
  // A key joins the operation, the path and the cursor, with "inicio" for the first page, so each
  // page of one operation has its own.
  expect(requests.map(({ key }) => key)).toEqual([
    `${operationId}:/apply-bulk:inicio`,
    `${operationId}:/apply-bulk:p2`,
  ]);
  expect(resyncs()).toEqual([['m0'], ['m1', 'm2']]);
});

/**
 * dispatchEvent returns false when a listener prevented the default, which is how a page asks
 * before it is left.
 */
const asksBeforeClosing = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));

test('a run whose dialog was closed reports its end and its failures, and leaves the next dialog open', async () => {
  const { answerSecond } = await startPagedGrant();
  // Closing the dialog doesn't end the run, so the page must still ask before unloading.
  await button('Cancelar').first().click();
  await expectNoText('Agregar días');
  expect(asksBeforeClosing()).toBe(true);
  await button('Abrir').click();
  // With no next cursor the run ends here, at 1 and 1 members, and reports outside its own dialog.
  answerSecond(appliedTo(['m1'], { failed: [{ error: 'x' }] }));
  await expectText('Días otorgados a 2 socios');
  await expectText(STILL_EXPIRED);
  await expectText('1 fallaron.');
  expect(asksBeforeClosing()).toBe(false);
  await field('Nota (opcional)').fill('Sigue abierto');
  // The dialog opened meanwhile belongs to a new grant; the end of the old run must not close it.
  await expect.element(page.getByRole('dialog', { name: 'Agregar días' })).toHaveAttribute('data-open');
});

/**
 * More eligible members than the 1,000 that one operation serves.
 */
const closurePreview = () => ({ eligible: 1200, total: 1300, skipped: {}, truncated: true });

test('a closure needs a preview of its present form, and says when the cap stopped it', async () => {
  const requests = installFakeServer({
    [post('/preview-bulk')]: closurePreview,
    // Each page leaves out one frozen member, so the result must add them up to 2. The second page
    // ends the run at the cap.
    [post('/apply-bulk')]: ({ body }) =>
      appliedTo(['m0'], {
        skipped: [{ reason: 'FROZEN' }],
        ...(body.cursor ? { stopReason: 'OPERATION_CAP' } : { nextCursor: 'p2' }),
      }),
  });
  await renderScreen(<ClosureDaysDialog open onOpenChange={() => {}} />);
  await field('Ocasión (opcional)').fill(' Obras ');
  await fillClosure('2025-03-01', '2025-03-03');
  await expectDisabled('Otorgar días');
  await button('Ver a cuántos afecta').click();
  await expectText('se atenderán hasta 1,000 socios');
  // A new scope makes the preview stale, so the grant is disabled until the next one. The note
  // typed later doesn't.
  await field('Alcance').click();
  await page.getByRole('option', { name: 'Todo el gimnasio' }).click();
  await expectDisabled('Otorgar días');
  await button('Ver a cuántos afecta').click();
  await expectText('Se sumarán 3 días a 1,200 de 1,300 socios.');
  await field('Nota (opcional)').fill('Bomba');
  await button('Otorgar días').click();

  await expectText('2 quedaron fuera: 2 con la membresía congelada.');
  await expect.element(page.getByRole('dialog').getByText(STILL_EXPIRED)).toBeVisible();
  await expectText('Se alcanzó el tope de 1,000 socios');
  // Two previews, then two pages of the grant. Only the first preview was for the branch; the
  // whole gym is sent as no branch at all.
  expect(requests.map(({ body }) => body.branchId)).toEqual(['b1', undefined, undefined, undefined]);
  // The occasion was typed with spaces around it and is sent trimmed.
  expect(requests[2]!.body).toMatchObject({ days: 3, occasionTag: 'Obras', reasonNote: 'Bomba' });
});

// A lost answer, a refusal with its own message, and an empty body, which falls back to the
// general text.
test.each<[string, () => unknown]>([
  ['No hay conexión con el servidor.', lostAnswer],
  ['Sin permiso.', () => refusal(403, 'Sin permiso.')],
  ['No se pudieron otorgar los días.', () => new Response('')],
])('a closure cannot be left while it runs, and a failed page is told: %s', async (reason, failure) => {
  const slow = deferred();
  installFakeServer({
    [post('/preview-bulk')]: closurePreview,
    [post('/apply-bulk')]: ({ body }) =>
      body.cursor ? slow.promise.then(failure) : appliedTo(['m0', 'm1'], { nextCursor: 'p2' }),
  });
  const onOpenChange = vi.fn();
  await renderScreen(<ClosureDaysDialog open onOpenChange={onOpenChange} />);
  await button('Ver a cuántos afecta').click();
  await expectText('1,200 de 1,300');
  await button('Otorgar días').click();
  await expectText('Aplicando… 2 socios en 1 tanda.');
  // The run is held at its second page, so this click must not reach onOpenChange.
  await button('Close').click();
  slow.resolve();
  await expectText(`Se interrumpió antes de terminar: ${reason}`);
  expect(onOpenChange).not.toHaveBeenCalled();
});

test('a user without a branch reaches the whole gym, but not while offline', async () => {
  // The scope text must still show while offline; only the action is disabled, with its reason.
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  await renderScreen(<ClosureDaysDialog open onOpenChange={() => {}} />, {
    session: { currentGymContext: { gymId: 'g1', branchId: null, role: null } },
  });
  await expectText('se aplicará a todo el gimnasio');
  await expectText(OFFLINE_REASON);
  await expectDisabled('Ver a cuántos afecta');
});
