/*
 * Renders the whole member page in a browser against a fake server and a local replica, and checks
 * what staff can read and do there. A test first installs the server's answers, fixes the day if
 * dates matter, and then renders with the rows, member fields and grants that it needs. Replica
 * rows and server answers are separate inputs, which lets a test show the page between a change on
 * the server and the arrival of its row. Checks for absent text come after a wait for visible
 * text, since they look only once.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { useAuthStore } from '@/common/session/session';
import { installFakeServer, refusal } from '@/common/testing/fake-server';
import { button, discardChanges, expectText } from '@/common/testing/screen-actions';
import { renderMemberPage } from './testing/render-member-page';

/** Noon at the gym. */
function setToday(day: string) {
  // Without fake timers this replaces only the date, so real timers keep running and the polling
  // assertions still work. 18:00 UTC falls on the same calendar day in UTC and at the gym.
  vi.setSystemTime(`${day}T18:00:00Z`);
  // Gives the real clock back even when the test fails. The hook needs a running test, so call
  // `setToday` from inside one.
  onTestFinished(() => void vi.useRealTimers());
}

/**
 * The smallest grant that shows the account: no figures, no actions and no other tabs.
 */
const READER = { 'members.detail.account': 'on' } as const;
const CONTRACT = { gymDocuments: [{ mime_type: 'application/pdf' }] };
/**
 * From 1 to 28 February the span is 27 days, because it is the difference between the dates and
 * does not count both ends. The percentages below depend on this.
 */
const FEBRUARY = {
  membership_status: 'ACTIVE',
  membership_start_date: '2025-02-01',
  membership_expiration_date: '2025-02-28',
} as const;

// A deleted member must read exactly like one that never existed, while a failed read and a
// missing permission each have their own text.
test.each([
  ['cannot be read', { unreadable: ['members'] }, 'No pudimos cargar al socio'],
  ['does not exist', { rows: { members: [] } }, 'No encontramos a este socio'],
  ['was deleted', { member: { deleted_at: '2025-01-01 10:00:00Z' } }, 'No encontramos a este socio'],
  ['may not be seen', { grants: {} }, 'No tienes permisos para ver los detalles de este socio.'],
] as const)('a member who %s', async (_name, options, text) => {
  installFakeServer({});
  await renderMemberPage(options);
  await expectText(text);
});

test('an early renewal counts from the period that was running, also when the sale came without its amounts', async () => {
  installFakeServer({});
  setToday('2025-02-10');
  // The sale was made on 29 January, inside the January period, but its history row was created on
  // 2 February, after that period had ended. Only the sale's own date shows that the renewal was
  // early. The sale row carries no amounts, so the period must be found without them.
  const period = { user_id: 'ana', created_at: '2025-01-01T18:00:00Z' };
  const { replica } = await renderMemberPage({
    member: FEBRUARY,
    rows: {
      salesPublic: [{ id: 'sale', created_at: '2025-01-29 18:00:00Z' }],
      membershipHistory: [
        { ...period, start_date: '2025-01-01', expiration_date: '2025-01-31', status: 'EXPIRED' },
        // Sold offline, and uploaded days later.
        {
          ...period,
          start_date: '2025-02-01',
          expiration_date: '2025-02-28',
          status: 'ACTIVE',
          sale_id: 'sale',
          created_at: '2025-02-02T18:00:00Z',
        },
      ],
    },
  });
  // Counted from 1 January, 10 February is day 40 of a span of 58 days to 28 February: 40 / 58 =
  // 69.0%.
  for (const text of ['Plan no especificado · Vence 28 feb 2025', '01/01/2025', '40 días (69.0%)'])
    await expectText(text);
  // Once the history cannot be read, the page falls back to the member's own start of 1 February:
  // 9 of 27 days, or 33.3%.
  await replica.failReads('membershipHistory');
  await expectText('9 días (33.3%)');
});

// The days sit on the edges of the February period: two days before it, its last day, which still
// lets the member in, and the day after. On 1 March 28 days have passed against a span of 27, and
// the percentage stops at 100. The last case suspends the account in the middle of a valid period.
test.each([
  ['2025-01-30', 'ACTIVE', ['Aún no inicia', 'La membresía inicia el 01/02/2025 (en 2 días)', 'p/iniciar']],
  ['2025-02-28', 'ACTIVE', ['Por vencer', 'El socio puede acceder al gimnasio']],
  ['2025-03-01', 'ACTIVE', ['El socio no puede acceder (membresía vencida)', '28 días (100.0%)']],
  ['2025-02-10', 'SUSPENDED', ['Vigente', 'Cuenta suspendida', 'no puede acceder (cuenta suspendida/cancelada)']],
] as const)('on %s an account that is %s reads %j', async (day, status, texts) => {
  installFakeServer({});
  setToday(day);
  await renderMemberPage({ member: { ...FEBRUARY, status } });
  for (const text of texts) await expectText(text);
});

test('a renewal is offered, but not without the point of sale', async () => {
  installFakeServer({});
  const grants = { ...READER, 'members.renew': 'on' } as const;
  await renderMemberPage({ grants });
  const reason = /hace falta el permiso de Punto de Venta/;
  await expect.element(button('Renovar Membresía')).toHaveAccessibleDescription(reason);
  // Only the store changes, with no new render call, so the page has to follow grants while it is
  // open. The disabled button then becomes a link.
  useAuthStore.setState({ accessGrants: { ...grants, 'sales.pos': 'on' } });
  await expect.element(page.getByRole('link', { name: 'Renovar Membresía' })).toBeVisible();
});

test('a frozen membership is told from a missing one, in the header and in the account', async () => {
  installFakeServer({});
  setToday('2025-02-10');
  await renderMemberPage({ member: { ...FEBRUARY, membership_status: 'FROZEN' } });
  // This wait has to come first, because `elements()` on the next line reads the page once,
  // without retrying.
  await expectText('Sin membresía activa');
  // One in the header and one in the account card.
  expect(page.getByText('Congelada').elements()).toHaveLength(2);
});

test('a member whose renewal waits for its upload is not only said to have no membership', async () => {
  installFakeServer({});
  // The day after the period ends, so the refusal of entry and the notice about the paid renewal
  // must appear together.
  setToday('2025-03-01');
  await renderMemberPage({
    member: FEBRUARY,
    rows: {
      sales: [{ id: 's', user_id: 'ana', status: 'COMPLETED', folio: null }],
      saleDetails: [{ sale_id: 's', item_type: 'MEMBERSHIP', description: 'Mensual' }],
    },
  });
  await expectText('El socio no puede acceder (membresía vencida)');
  await expectText('Ya pagó «Mensual». Su vigencia cambiará cuando esa venta llegue al servidor.');
});

test("suspending a member who still waits for their upload says so, without the server's id", async () => {
  // The refusal's own message contains the member's id. The page must replace it with its own text
  // for a member who has not reached the server yet.
  installFakeServer({ 'POST /members/m/suspend': () => refusal(404, 'members m no existe en este gimnasio') });
  await renderMemberPage();
  await button('Suspender Cuenta').click();
  await button('Suspender').click();
  await expectText('El socio todavía no llega al servidor; intenta en un momento.');
});

// Today is 2 January 2026 in every case. For 31 December the occasion is the birthday just past,
// so it carries 2025-12 and not the current year. Someone born on 29 February still gets 2026-02,
// although 2026 has no such day. Any other reason is tagged with today's date, whatever the birth
// date.
test.each([
  ['Cumpleaños', '1990-12-31', 'cumpleanos 2025-12'],
  ['Cumpleaños', '1996-02-29', 'cumpleanos 2026-02'],
  ['Motivo médico o accidente', '1996-02-29', '2026-01-02'],
])(
  'both ways to give days for "%s" to somebody born on %s name the same occasion, "%s"',
  async (reason, born, occasion) => {
    const requests = installFakeServer({});
    setToday('2026-01-02');
    await renderMemberPage({
      member: { membership_status: 'ACTIVE', membership_expiration_date: '2026-01-20' },
      person: { birth_date: born },
    });
    // Works in both dialogs, as each one labels its reason field the same way.
    const chooseReason = async () => {
      await page.getByRole('combobox', { name: 'Motivo' }).click();
      await page.getByRole('option', { name: reason }).click();
    };
    await button('Agregar Días').click();
    await chooseReason();
    await button('Otorgar días').click();
    // Collects the tags of all requests so far, in order; requests without a tag add nothing to
    // the list.
    const tags = () => requests.flatMap(({ body }) => body?.occasionTag ?? []);
    // The first grant must have been sent before its dialog is left, or the final comparison could
    // miss it.
    await expect.poll(tags).toHaveLength(1);
    await discardChanges();
    await button('Ajustar').click();
    await chooseReason();
    // One day after the current expiration of 20 January, so this route also gives days.
    await page.getByLabelText('Nueva fecha de vencimiento').fill('2026-01-21');
    await button('Guardar').click();
    // Two equal tags show that the dialog that adds days and the one that sets a new date agree on
    // the occasion.
    await expect.poll(tags).toEqual([occasion, occasion]);
  },
);

test('somebody who may only read the account sees no other tab, no missing signature and no action', async () => {
  installFakeServer({ 'GET /members/m/nubo-link-status': () => ({ status: 'active', partnerName: 'Nubo' }) });
  await renderMemberPage({ member: FEBRUARY, rows: CONTRACT, grants: READER });
  // The badge needs the server's answer, so waiting for it ensures that the page has loaded before
  // the checks below look for things that must be absent.
  await expectText('Vinculado a Nubo');
  expect(page.getByRole('tab').elements()).toHaveLength(1);
  expect(
    page.getByText(/Firma pendiente|Suspender|Ajustar|Agregar Días|Renovar|Tomar foto|Desvincular/).query(),
  ).toBeNull();
});

// 03:00 UTC on 6 March is still the evening of 5 March at the gym. Counting from the UTC day would
// move the deadline to 5 March 2025, and the second case would fail.
test.each([
  ['2025-03-03', 'El mantenimiento se cobrará después de un año de actividad'],
  ['2025-03-04', '4 de marzo de 2025'],
])("on %s the maintenance after an inscription on the gym's evening of 5 March 2024 reads %s", async (day, text) => {
  installFakeServer({});
  setToday(day);
  await renderMemberPage({
    member: { inscription_paid_at: '2024-03-06 03:00:00Z', preferred_branch_id: 'b2' },
    rows: { branches: [{ id: 'b2', annual_maintenance_amount: 350 }] },
  });
  await expectText(text);
  // This branch sets only a maintenance amount, so the block for the joining fee must not appear.
  expect(page.getByText('Cuota única de registro').query()).toBeNull();
});

// The grants leave the figure out, so the amount is visible only through ownership: `u1` matches
// the signed-in user and the colleague does not. The branch now charges 400, but the member paid
// 1200, and the paid amount is the one to show.
test.each([
  ['u1', '$1200.00'],
  ['a colleague', '*****'],
])('without the figure, a fee charged by %s reads %s', async (owner_user_id, text) => {
  installFakeServer({});
  await renderMemberPage({
    grants: READER,
    member: { inscription_paid_at: '2024-03-05T18:00:00Z', preferred_branch_id: 'b2' },
    rows: {
      branches: [{ id: 'b2', inscription_amount: 400 }],
      memberFeeAmounts: [{ member_id: 'm', fee: 'inscription', amount: 1200, owner_user_id }],
    },
  });
  await expectText(text);
});

test('an unlink that fails can be confirmed again; then the badge follows the server', async () => {
  let status = 'active';
  // Holds a single refusal. The first DELETE takes it; the second finds the list empty, turns the
  // status to revoked and succeeds, so later status requests see the change.
  const answers = [refusal(409, 'La app no responde')];
  installFakeServer({
    'GET /members/m/nubo-link-status': () => ({ status, partnerName: 'Nubo' }),
    'DELETE /members/m/nubo-link': () =>
      answers.shift() ?? ((status = 'revoked'), Response.json({ partnerName: 'Nubo' })),
  });
  await renderMemberPage();
  await button('Desvincular de Nubo').click();
  await button('Desvincular').click();
  await expectText('La app no responde');
  // Pressed again without reopening anything, which proves that the dialog stays open after a
  // failure.
  await button('Desvincular').click();
  await expectText('Ana Ruiz desvinculado de Nubo');
  // The anchors demand the badge's whole text, so the success message with the member's name
  // cannot satisfy this check.
  await expectText(/^Desvinculado de Nubo$/);
});

test("a removed photo counts as gone before the member's row arrives, but not after a refusal", async () => {
  // Used up in order, one for each removal; a third request would find no answer.
  const answers = [refusal(404, 'No'), Response.json({ profilePictureUrl: null })];
  installFakeServer({ 'PUT /members/m/photo': () => answers.shift()! });
  const { replica } = await renderMemberPage({ person: { profile_picture_url: 'members/photos/a.jpg' } });
  const remove = async () => {
    await button('Quitar foto').click();
    await page
      .getByRole('alertdialog', { name: '¿Quitar la foto?' })
      .getByRole('button', { name: 'Quitar foto' })
      .click();
    // Waits until the dialog has gone, after the refusal as well as after the success, so that the
    // second removal starts from the page itself.
    await expect.element(page.getByText('¿Quitar la foto?')).not.toBeInTheDocument();
  };
  await remove();
  await expectText('El socio todavía no llega al servidor; intenta en un momento.');
  await remove();
  // No row has been synced yet, so the page must rely on the server's answer to treat the photo as
  // gone.
  await expect.element(button('Tomar foto')).toBeVisible();
  // The row brings a different photo from the one removed. The earlier removal must not hide it.
  await replica.sync({ users: [{ id: 'ana', name: 'Ana', profile_picture_url: 'members/photos/b.jpg' }] });
  await expect.element(button('Cambiar foto')).toBeVisible();
});
