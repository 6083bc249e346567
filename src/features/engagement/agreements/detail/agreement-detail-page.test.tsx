/*
 * Renders the agreement detail page in a browser over a seeded replica and checks both what the
 * user sees and what ends up in the tables. A test usually seeds rows through `open`, acts as a
 * user, then plays another desk with `replica.sync` or breaks the replica to see how the page
 * copes. Writes and reads settle later than clicks, so most expectations poll or wait on an
 * element. Where a test asserts without waiting, an earlier step has already waited for the state
 * in question. Toasts are stubbed, so their texts are checked as calls and not on the page.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, openTab } from '@/common/testing/screen-actions';
import { toast } from '@/common/ui/feedback/toast';
import type { UnknownCode } from '@main/powersync/tables/define-table';
import { agreementRows, dayFromToday } from '../testing/agreement-rows';
import { CorporateAgreementDetailPage } from './agreement-detail-page';

/**
 * The gap between 5 and 20 leaves room on either side: one counted member reaches neither tier,
 * and a new tier added after gold starts above 20.
 */
const TIERS = [
  { id: 'bronze', min_members: 5, label: 'Bronce', percentage: 10 },
  { id: 'gold', min_members: 20, label: 'Oro', percentage: 20 },
];

/**
 * `options` is spread last, so `options.rows` replaces the rows built from the first argument;
 * tests that bring their own rows therefore pass `{}` first. The id `a` is also the one that the
 * syncs below use to change the agreement.
 */
const open = (rows: Parameters<typeof agreementRows>[0], options?: ScreenOptions) =>
  renderScreen(<CorporateAgreementDetailPage id="a" />, { rows: agreementRows(rows), ...options });

const counted = () => page.getByRole('region', { name: 'Socios que cuentan' });

/**
 * The name of a role is matched as a substring unless `exact` is set, and longer names on the page
 * also contain "tramo".
 */
async function chooseTier(option: string) {
  await page.getByRole('combobox', { name: 'Tramo', exact: true }).click();
  await page.getByRole('option', { name: option }).click();
}

beforeEach(async () => {
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  // With the toasts replaced, nothing of them is rendered, so a text such as "No se pudieron
  // leer…" found on the page comes from the page itself.
  for (const kind of ['success', 'error'] as const) vi.spyOn(toast, kind).mockReturnValue('');
});

test('an inactive tier is neither pinned nor waited for, as at the till', async () => {
  await open({
    agreement: { manual_tier_id: 'off', manual_tier_reason: 'Negociado' },
    tiers: [{ id: 'off', min_members: 2, percentage: 50, is_active: false }, ...TIERS],
    links: { Ana: {} },
  });
  // One member counts, so 5 - 1 = 4 are missing. If the inactive tier were waited for, the first
  // tier would be the one at 2 and only one member would be missing.
  await expect.element(counted()).toHaveTextContent('Faltan 4 socios para el primer tramo (5).');
  await expect.element(counted()).not.toHaveTextContent(/Manual|Negociado/);
});

test('a tier is pinned only with a reason, and is given back to the count', async () => {
  const { replica } = await open({ tiers: TIERS });
  await button('Fijar tramo a mano').click();
  await chooseTier('Oro (desde 20) · 20%');
  await button('Guardar').click();
  await expect.poll(() => toast.error).toHaveBeenCalledWith('Escribe el motivo del tramo fijado a mano');
  // The refused save must stop before the replica: an empty list shows that not even a partial pin
  // was written.
  expect(await replica.writes()).toEqual([]);

  await page.getByLabelText('Motivo *').fill('Firmó por 30 ');
  await button('Guardar').click();
  // The texts of neighbouring elements are joined without a separator: tier name, rate, badge,
  // then the reason.
  await expect.element(counted()).toHaveTextContent('Oro20%ManualFirmó por 30');
  await button('Cambiar tramo fijado').click();
  await chooseTier('Automático por conteo');
  await button('Guardar').click();
  // Once the pin is gone the button carries its first name again, and the focus has to land on it
  // although its name changed while the editor was open.
  await expect.element(button('Fijar tramo a mano')).toHaveFocus();
  // The reason goes together with the pin; left behind, it would explain a pin that no longer
  // exists.
  expect(await replica.rows('corporateAgreements')).toMatchObject([{ manual_tier_id: null, manual_tier_reason: null }]);
});

test('new tiers cannot be saved a second time before they are read back with their ids', async () => {
  const { replica } = await open({});
  const percentage = page.getByLabelText('%', { exact: true });
  await percentage.fill('10');
  // Held from before the save, so the write goes through while the page still shows the typed tier
  // without the id it has been given.
  const resumeReads = replica.holdReads();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => toast.success).toHaveBeenCalledWith('Tramos guardados (1 nuevos, 0 editados, 0 quitados)');
  await expect.element(button('Guardar tramos')).toHaveAttribute('aria-busy', 'true');
  // Without the busy state this second Enter would insert the same tier again, because the editor
  // does not know yet that the row exists.
  await userEvent.keyboard('{Enter}');

  resumeReads();
  await expect.element(button('Guardar tramos')).toBeEnabled();
  await expect.element(percentage).toHaveFocus();
  await percentage.fill('12');
  await button('Guardar tramos').click();
  // An array in `toMatchObject` must also match in length, so a duplicate tier would fail here.
  // The change to 12 has to edit the saved row and not add another.
  await expect.poll(() => replica.rows('corporateAgreementTiers')).toMatchObject([{ percentage: 12 }]);
});

test('tiers that could not be saved stay as typed, and can be saved again', async () => {
  const { replica } = await open({ tiers: TIERS });
  // Three kinds of change are pending at once: bronze is removed, a new tier is added, and gold
  // remains between them.
  await button('Quitar tramo').first().click();
  await button('Añadir tramo').click();
  await page.getByLabelText('%', { exact: true }).last().fill('25');
  replica.failWrites();
  await button('Guardar tramos').click();
  await expect
    .poll(() => toast.error)
    .toHaveBeenCalledWith(expect.stringMatching(/^No se pudieron guardar los tramos/));
  replica.repair();
  // Nothing is typed again between the two attempts; the second save has to work from what the
  // failed one left in the editor.
  await button('Guardar tramos').click();
  await expect.poll(() => toast.success).toHaveBeenCalledWith('Tramos guardados (1 nuevos, 1 editados, 1 quitados)');
  // The new tier starts at 21 although only its percentage was typed: the editor proposed one more
  // than gold's 20. `ORDER BY 1` sorts by `min_members`, which fixes the order of the expected
  // rows.
  expect(await replica.select('SELECT min_members, percentage FROM corporate_agreement_tiers ORDER BY 1')).toEqual([
    { min_members: 20, percentage: 20 },
    { min_members: 21, percentage: 25 },
  ]);
});

test('tiers that are being typed survive a look at the other tab, and are not left unasked', async () => {
  await open({ tiers: TIERS, links: { Ana: {} } });
  // A locator is looked up anew at each use, so the same `label` serves before and after the
  // change of tab.
  const label = page.getByLabelText('Etiqueta').first();
  await label.fill('Cobre');
  await openTab('Socios acreditados');
  await expect.element(page.getByText('Ana Ruiz')).toBeVisible();
  await expect.element(button('Guardar tramos')).not.toBeInTheDocument();
  // Leaving is tried from the other tab, where the typed tiers are out of sight; the question must
  // come up all the same.
  await page.getByRole('link', { name: 'Volver a Convenios' }).click();
  await button('Seguir editando').click();
  await openTab('Tramos');
  await expect.element(label).toHaveValue('Cobre');
});

test('saving a tier keeps what another desk changed of it, before the first save and after it', async () => {
  const { replica } = await open({ tiers: TIERS });
  const [label, percentage] = [
    page.getByLabelText('Etiqueta').first(),
    page.getByLabelText('%', { exact: true }).first(),
  ];
  const bronze = () => replica.select("SELECT label, percentage FROM corporate_agreement_tiers WHERE id = 'bronze'");
  await label.fill('Cobre');
  // The first round changes the percentage while the label is typed but unsaved, the second after
  // the save. An editor that still compared with what it had loaded or saved before would write 10
  // or 12 back over the newer value.
  for (const changed of [12, 15]) {
    await replica.sync({ corporateAgreementTiers: [{ id: 'bronze', percentage: changed }] });
    // The save must wait until the foreign value has reached the field, otherwise the click could
    // come before the sync.
    await expect.element(percentage).toHaveValue(changed);
    await button('Guardar tramos').click();
    await expect.poll(bronze).toEqual([{ label: 'Cobre', percentage: changed }]);
  }
});

test('the simulation says so when the till charges something else', async () => {
  const { replica } = await open({ agreement: { manual_tier_id: 'gold' }, tiers: TIERS });
  const impact = page.getByRole('region', { name: 'Impacto estimado' });
  await expect.element(impact).toHaveTextContent('La caja cobra con el tramo fijado a mano, Oro.');
  await replica.sync({ corporateAgreements: [{ id: 'a', manual_tier_id: null }] });
  // The pattern ignores case, so it rules out the warning wherever "la caja" stands in a sentence.
  await expect.element(impact).not.toHaveTextContent(/la caja/i);
  await replica.sync({ corporateAgreements: [{ id: 'a', applies_to_memberships: false }] });
  await expect.element(impact).toHaveTextContent('no aplica a membresías');
});

test('the form shows the plans and the branch that still restrict the agreement although they are gone', async () => {
  // `old` is an inactive plan, `gone` has no row at all, and `older` is inactive but not part of
  // the restriction. The first two must be offered so that they can be unticked; the third must
  // not appear.
  const rows = {
    ...agreementRows({ agreement: { allowed_membership_ids: '["old","gone"]', branch_id: 'closed' } }),
    branches: [{ id: 'closed', name: 'Norte', is_active: false }],
    memberships: [
      { id: 'old', name: 'Trimestral', is_active: false },
      { id: 'older', name: 'Semestral', is_active: false },
    ],
  };
  const { replica } = await open({}, { rows });
  await button('Editar').click();
  await expect.element(page.getByRole('combobox', { name: 'Sucursal' })).toHaveTextContent('Norte (inactiva)');
  await page.getByRole('checkbox', { name: 'Trimestral · inactivo' }).click();
  await page.getByRole('checkbox', { name: 'Plan eliminado' }).click();
  // `query()` looks once without waiting, which is enough because the plans of the open form have
  // just been clicked.
  expect(page.getByText('Semestral').query()).toBeNull();
  // Unticking the last plan stores null and not an empty list, while the inactive branch, which
  // nobody touched, stays as it was.
  await button('Guardar').click();
  await expect
    .poll(() => replica.rows('corporateAgreements'))
    .toMatchObject([{ allowed_membership_ids: null, branch_id: 'closed' }]);
});

test('a plan that is ticked here takes back none that another desk has unticked or ticked meanwhile', async () => {
  const rows = {
    ...agreementRows({ agreement: { allowed_membership_ids: '["month"]' } }),
    memberships: ['month', 'year', 'week'].map((id) => ({ id, name: id, price: 500 })),
  };
  const { replica } = await open({}, { rows });
  await button('Editar').click();
  await page.getByRole('checkbox', { name: 'year' }).click();
  // The other desk unticks `month` and ticks `week` while `year` is ticked here. Merged,
  // `["month"]` loses `month`, gains `week` and then `year`, giving `["week","year"]`; writing the
  // form's first list plus `year` would bring `month` back.
  await replica.sync({ corporateAgreements: [{ id: 'a', allowed_membership_ids: '["week"]' }] });
  // Waiting for the tick proves that the open form has taken in the foreign change before it is
  // saved.
  await expect.element(page.getByRole('checkbox', { name: 'week' })).toBeChecked();
  await button('Guardar').click();
  await expect
    .poll(() => replica.rows('corporateAgreements'))
    .toMatchObject([{ allowed_membership_ids: '["week","year"]' }]);
});

test('saving fixed prices drops the percentage and the cap that the tier had before', async () => {
  const { replica } = await open({
    agreement: { benefit_type: 'FIXED_PRICE' },
    tiers: [{ min_members: 1, percentage: 10, max_discount_amount: 25 }],
    links: { Ana: {}, Beto: {} },
  });
  const impact = page.getByRole('region', { name: 'Impacto estimado' });
  await page.getByLabelText('Precio de convenio de Mensual').fill('450');
  await expect.element(page.getByText('acotado por un tope heredado')).toBeVisible();
  await button('Guardar tramos').click();
  // Two members at 450 make 900. The 100 given away is 2 × 50, so the plan normally costs 500, and
  // 50 off 500 is the 10% shown below.
  await expect.element(impact).toHaveTextContent('facturas $900.00 y regalas $100.00 al mes');
  await expect.element(page.getByText('equivale a 10%')).toBeVisible();
  // The old percentage and cap must become null and not merely be hidden, since the seeded cap of
  // 25 still limited the discount before the save.
  expect(await replica.rows('corporateAgreementTiers')).toMatchObject([
    { percentage: null, max_discount_amount: null, fixed_prices: '{"month":450}' },
  ]);
});

test('a price that is typed here takes back none that another desk has changed of the same tier', async () => {
  const rows = {
    ...agreementRows({
      agreement: { benefit_type: 'FIXED_PRICE' },
      tiers: [{ id: 'one', min_members: 1, fixed_prices: '{"month":450,"year":4000}' }],
    }),
    memberships: ['month', 'year', 'week'].map((id) => ({ id, name: id, price: 5000 })),
  };
  const { replica } = await open({}, { rows });
  await page.getByLabelText('Precio de convenio de month').fill('400');
  // The sync removes `year` and adds `week` at 99, while only `month` was typed. The saved prices
  // are the foreign ones with `month` set to 400, so `year` must not return.
  await replica.sync({ corporateAgreementTiers: [{ id: 'one', fixed_prices: '{"month":450,"week":99}' }] });
  await expect.element(page.getByLabelText('Precio de convenio de week')).toHaveValue('99.00');
  await button('Guardar tramos').click();
  await expect
    .poll(() => replica.rows('corporateAgreementTiers'))
    .toMatchObject([{ fixed_prices: '{"month":400,"week":99}' }]);
});

test('a member who is suspended, revoked or removed leaves the count at once', async () => {
  await open({ links: { Ana: {}, Beto: {} } });
  await openTab('Socios acreditados');
  await expect.element(counted()).toHaveTextContent('2socios que cuentan');
  const row = page.getByRole('row', { name: /Ana Ruiz/ });
  // Each row holds the action to take, the menu offered before it and the state shown before it.
  // The menu shrinks as the member moves on: a suspended one cannot be suspended again, a revoked
  // one can only be revalidated or removed.
  for (const [action, offered, state] of [
    ['Suspender', 'RevalidarSuspenderRevocarQuitar', 'Acreditado'],
    ['Revocar', 'RevalidarRevocarQuitar', 'Suspendido'],
    ['Quitar', 'RevalidarQuitar', 'Revocado'],
  ] as const) {
    await expect.element(row).toHaveTextContent(state);
    await button('Acciones de Ana Ruiz').click();
    await expect.element(page.getByRole('menu')).toHaveTextContent(offered);
    await page.getByRole('menuitem', { name: action }).click();
    await button('Confirmar').click();
    // The next round opens the menu of the same row, so the confirmation has to be gone first.
    await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
    // The count falls from 2 to 1 with the suspension and must stay at 1 through the later two
    // steps, since Ana no longer counts by then.
    await expect.element(counted()).toHaveTextContent('1socio que cuenta');
  }
  await expect.element(row).not.toBeInTheDocument();
});

test('in a narrow window it is in sight how long ago a verification ended, and who was suspended', async () => {
  await page.viewport(1024, 700);
  // The viewport outlives the test, so it is set back even when an expectation fails.
  onTestFinished(() => page.viewport(1366, 900));
  // Both verifications ended on the same day; only the status differs, so Beto's row has to show
  // the suspension.
  const ended = { verification_expires_at: dayFromToday(-120) };
  // What the open menu of the program leaves.
  const Narrow = () => (
    <div className="w-187">
      <CorporateAgreementDetailPage id="a" />
    </div>
  );
  await renderScreen(<Narrow />, {
    rows: agreementRows({ links: { Ana: ended, Beto: { ...ended, status: 'SUSPENDED' } } }),
  });
  await openTab('Socios acreditados');
  for (const [name, state] of [
    ['Ana', 'Venció hace 120 días'],
    ['Beto', 'Suspendido'],
  ] as const) {
    const row = page.getByRole('row', { name: new RegExp(name) });
    await expect.element(row).toBeVisible();
    // The state may stand in the row more than once, with some copies hidden by the layout. Only a
    // copy that is really displayed can be measured.
    const shown = row
      .getByText(state)
      .elements()
      .find((text) => text.checkVisibility())!;
    const actions = row.element().querySelector('td[data-pinned]')!;
    // The actions cell is pinned and can cover what lies under it. The state therefore has to end
    // to the left of it, which visibility alone would not prove.
    expect(shown.getBoundingClientRect().right).toBeLessThan(actions.getBoundingClientRect().left);
  }
});

test('the links come in pages, newest first, and a last page that empties gives way to the one before', async () => {
  // 26 links are one more than a page of 25 holds. The padding gives "01" to "26", which makes
  // valid dates and keeps `Socia1` from matching `Socia10`.
  const days = Array.from({ length: 26 }, (_, index) => String(index + 1).padStart(2, '0'));
  const links = Object.fromEntries(days.map((day) => [`Socia${day}`, { created_at: `2026-01-${day} 18:00:00Z` }]));
  const { replica } = await open({ links });
  await openTab('Socios acreditados');
  // Row 0 is the header.
  const firstRow = page.getByRole('row').nth(1);
  await expect.element(firstRow).toHaveTextContent('Socia26');
  await button('Página siguiente').click();
  await expect.element(firstRow).toHaveTextContent('Socia01');
  // Socia01 is alone on the second page. Without her 25 links remain, which fit on one page, so
  // the table has to step back instead of showing an empty page.
  await replica.sync({ members: [{ id: 'Socia01', deleted_at: '2026-02-01 18:00:00Z' }] });
  await expect.element(firstRow).toHaveTextContent('Socia26');
  await expect.element(page.getByText('25 vínculos registrados')).toBeVisible();

  await replica.failReads('users');
  await expect.element(page.getByText('No se pudieron leer los socios acreditados')).toBeVisible();
});

test('a save clears what was emptied and leaves the pin and what changed elsewhere meanwhile', async () => {
  const { replica } = await open({ agreement: { legal_name: 'Aero, S.A.', manual_tier_id: 'gold' }, tiers: TIERS });
  await button('Editar').click();
  await expect.element(page.getByLabelText('Empresa *')).toHaveFocus();
  await replica.sync({ corporateAgreements: [{ id: 'a', is_active: false }] });
  await expect.element(page.getByText('Inactivo')).toBeInTheDocument();
  await page.getByLabelText('Razón social').clear();
  await button('Guardar').click();
  // The subtitle falls back to the code when there is no legal name, so this text shows that the
  // cleared field was saved and read back.
  await expect.element(page.getByText('Código AERO')).toBeVisible();
  const [write] = await replica.writes();
  // `toEqual` fails on an extra key: neither the pin nor `is_active`, changed elsewhere while the
  // form was open, may be sent along.
  expect(write!.data).toEqual({ legal_name: null, is_synced: 0, updated_at: expect.any(String) });
});

test('the tier jumps are the first sales at each tier, in the order of time and on the days of the gym', async () => {
  const { replica } = await open({});
  const sale = (applied_at: string, corporate_tier_label: string | null, count: number | null) => ({
    corporate_agreement_id: 'a',
    applied_at,
    corporate_tier_label,
    corporate_active_member_count: count,
  });
  await replica.sync({
    appliedDiscounts: [
      sale('2026-03-01T18:00:00.000Z', null, 2),
      sale('2026-03-09T01:00:00.000Z', 'Bronce', 5),
      sale('2026-03-09 02:00:00Z', 'Bronce', 6),
      sale('2026-03-10 18:00:00Z', null, null),
      sale('2026-03-11 18:00:00Z', 'Oro', 20),
      sale('2026-03-12 18:00:00Z', 'Bronce', 19),
    ],
  });
  // Of the six sales four are jumps. Bronce at 6 repeats the tier before it, and the sale without
  // label or count is passed over; Bronce at 19 counts again because Oro came between. As plain
  // text the space sorts before the "T", which would put the sale of 02:00 ahead of that of 01:00
  // and show 6 members. That 01:00 UTC sale still falls on 8 March at the gym.
  await expect
    .element(page.getByRole('region', { name: 'Saltos de tramo' }).getByRole('list'))
    .toHaveTextContent(
      /^1 mar 2026sin etiqueta2 socios8 mar 2026Bronce5 socios11 mar 2026Oro20 socios12 mar 2026Bronce19 socios$/,
    );
});

test('who may only look gets no way to change anything', async () => {
  // The grants open the page and both tabs but leave out `corporate_agreements.detail.edit`.
  const keys = ['', '.detail', '.detail.tiers', '.detail.members'].map((key) => [`corporate_agreements${key}`, 'on']);
  await open({ tiers: TIERS, links: { Ana: {} } }, { grants: Object.fromEntries(keys) });
  // This waits until the tiers are on the page; `elements()` below does not wait and would also be
  // empty on a page that is still loading.
  await expect.element(page.getByLabelText('Desde').first()).toBeDisabled();
  const changes = page.getByRole('button', { name: /Editar|Guardar|Añadir|Quitar|Fijar|Acreditar|Acciones/ });
  expect(changes.elements()).toEqual([]);
  await openTab('Socios acreditados');
  await expect.element(page.getByText('Ana Ruiz')).toBeVisible();
  expect(changes.elements()).toEqual([]);
});

// Each row names the table that fails, what the page must call it, and a text that belongs to a
// successful read. Showing that last one would pass a failure off as missing data. Plans fail
// under "los tramos" because the tier editor needs them as well.
test.each([
  ['corporateAgreements', 'los datos del convenio', 'No encontramos este convenio'],
  ['corporateAgreementTiers', 'los tramos', 'no tiene tramos configurados'],
  ['members', 'los socios que cuentan', 'para el primer tramo'],
  ['memberships', 'los tramos', 'al menos un plan de membresía activo'],
  ['appliedDiscounts', 'los saltos de tramo', 'Derivados de las ventas'],
] as const)('%s that cannot be read show as a failure', async (table, what, mistaken) => {
  await open({ tiers: TIERS }, { unreadable: [table] });
  await expect.element(page.getByText(`No se pudieron leer ${what}`, { exact: true })).toBeVisible();
  expect(page.getByText(mistaken).query()).toBeNull();
});

test('the tiers of a benefit that this version does not know are only shown', async () => {
  // No grants are limited here, so the disabled fields and absent buttons come from the unknown
  // benefit and not from missing permission. The code itself is shown, as there is no label for
  // it.
  await open({ agreement: { benefit_type: 'FREE_MONTHS' as UnknownCode }, tiers: TIERS });
  await expect.element(page.getByRole('region', { name: 'El convenio' })).toHaveTextContent('BeneficioFREE_MONTHS');
  await expect.element(page.getByLabelText('Etiqueta').first()).toHaveValue('Bronce');
  await expect.element(page.getByLabelText('Etiqueta').first()).toBeDisabled();
  for (const name of ['Añadir tramo', 'Guardar tramos', 'Quitar tramo'])
    await expect.element(button(name)).not.toBeInTheDocument();
});
