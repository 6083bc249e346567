/*
 * Renders the record of a count from prepared rows and checks what a reader sees and may do with
 * it. The permission cases compare the same rows with values shown, masked and hidden. The longest
 * test takes the resolution dialog through a failed read, a refusal by the server and a second
 * attempt, and then compares the requests that were sent. The last one covers lines the server has
 * not judged yet and a read that fails afterwards.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { READ_FAILED_TEXT } from '@/common/async/read';
import { installFakeServer, refusal } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, retryRead } from '@/common/testing/screen-actions';
import { COUNT_ID, COUNT_ROWS, countLine } from '../testing/count-rows';
import { CountDetailPage } from './count-detail-page';

const DETAIL = 'resources.inventory.counts.detail';
const RESOLVE = `POST /inventory-counts/${COUNT_ID}/resolve`;

const row = (name: string) => page.getByRole('row', { name: new RegExp(name) });
/**
 * The buttons for a decision carry the same names for each product, so they are looked up inside
 * the group that belongs to the product.
 */
const decide = (product: string, decision: string) =>
  page
    .getByRole('group', { name: `Qué hacer con ${product}` })
    .getByRole('button', { name: decision })
    .click();

async function openMenu(of: string, entry: string | RegExp) {
  await button(`Acciones de ${of}`).click();
  await page.getByRole('menuitem', { name: entry }).click();
}

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
});

test('the record shows what was counted, in the gym’s time, and its values only to those who may see them', async () => {
  const screen = await renderScreen(<CountDetailPage id={COUNT_ID} />, { rows: COUNT_ROWS });
  await expectText('Ana Ruiz · 5 de marzo, 14:30');
  await expect
    .element(screen.container)
    .toHaveTextContent('Productos contados3 de 4Faltante2 · $60.00Sobrante1 · $10.00');
  // Barra was counted at 5 against 7 in the system, which gives the -2 beside its value.
  await expect
    .element(row('Barra'))
    .toHaveTextContent('contó 5 · sistema 7-2 · -$60.00Se sospecha roboPendiente de aprobar');
  // Only a product that came up short links to its analysis; Creatina is a surplus and stays plain
  // text.
  await expect.element(page.getByRole('link', { name: 'Barra' })).toBeVisible();
  await expect.element(page.getByRole('link', { name: 'Creatina' })).not.toBeInTheDocument();
});

test.each([
  ['masked', { [`${DETAIL}.values`]: 'mask' }, '2 · *****', '-2 · *****'],
  ['hidden', {}, '2', '-2'],
] as const)('with %s values', async (_mode, values, summary, difference) => {
  // Naming the grants leaves out the right to resolve, which the last check of this test relies
  // on.
  const grants = { [DETAIL]: 'on', ...values } as const;
  const { container } = await renderScreen(<CountDetailPage id={COUNT_ID} />, { rows: COUNT_ROWS, grants });
  await expect.element(row('Barra')).toHaveTextContent(`sistema 7${difference}Se sospecha robo`);
  // The labels on both sides pin the exact text, so a separator left behind after a hidden value
  // would fail.
  expect(container.textContent).toContain(`Faltante${summary}Sobrante`);
  // Looks through all the text in the page, since an amount that is merely invisible would still
  // be readable there.
  expect(container.textContent).not.toContain('$');
  // Creatina has no analysis, and without the right to resolve no entry remains, so its menu
  // button goes too.
  await expect.element(button('Acciones de Creatina')).not.toBeInTheDocument();
});

test('differences are resolved once, with an explanation for each rejection, and the choices survive a refusal', async () => {
  // The answer is a function in a shared object so that it can be exchanged between the two
  // attempts.
  const answers = { [RESOLVE]: (): unknown => refusal(409, 'El conteo está en uso.') };
  const requests = installFakeServer(answers);
  // Each adjustment is of -2, so a notice of -2 shows that the four are not simply added up. They
  // differ in time, in how the time is written, in kind and in product.
  const corrected = { adjustment_type: 'OTHER', product_id: 'barra', quantity_adjustment: -2 } as const;
  const { replica } = await renderScreen(<CountDetailPage id={COUNT_ID} />, {
    rows: {
      ...COUNT_ROWS,
      inventoryAdjustments: [
        { ...corrected, date_time: '2026-03-05T20:09:00.000Z' },
        { ...corrected, date_time: '2026-03-05 20:11:00Z' },
        { ...corrected, date_time: '2026-03-05T20:12:00.000Z', adjustment_type: 'SALE' },
        { ...corrected, date_time: '2026-03-05T20:12:00.000Z', product_id: 'creatina' },
      ],
    },
    unreadable: ['inventoryAdjustments'],
  });
  await openMenu('esta acta', 'Resolver 2 diferencias');
  // A failed lookup has to be told, because silence would read as "nothing was adjusted by hand".
  await expectText('No se pudo consultar si alguna ya se ajustó a mano');
  replica.repair();
  retryRead();
  await expectText(/ya se ajustó a mano \(-2\)/);
  // Without a decision there is nothing to send.
  await expect.element(button('Aplicar')).toHaveAttribute('aria-disabled', 'true');
  await decide('Barra', 'Rechazar');
  await decide('Creatina', 'Aprobar');
  const note = page.getByPlaceholder('¿Por qué no se acepta esta diferencia?');
  // Eleven characters are typed, but only nine remain after trimming, which is one too few. Ten
  // pass below, and the request carries them without the spaces.
  await note.fill(' 123456789 ');
  await expect.element(button('Aplicar (2)')).toHaveAttribute('aria-disabled', 'true');
  await note.fill(' 1234567890 ');
  await button('Aplicar (2)').click();
  await expectText('El conteo está en uso.');

  // Another desk has decided one of them meanwhile.
  await replica.sync({ inventoryCountLines: [{ id: 'line-creatina', status: 'APPROVED' }] });
  // From here on the server accepts. Creatina has left the dialog, so the button counts one
  // decision, while the rejection of Barra and its note are still in place.
  answers[RESOLVE] = () => ({});
  await button('Aplicar (1)').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // The first request holds both decisions and the second only the one still open. An approval
  // carries no note.
  expect(requests.map(({ body }) => body.decisions)).toEqual([
    [
      { lineId: 'line-barra', decision: 'REJECT', resolutionNote: '1234567890' },
      { lineId: 'line-creatina', decision: 'APPROVE' },
    ],
    [{ lineId: 'line-barra', decision: 'REJECT', resolutionNote: '1234567890' }],
  ]);

  // The server's answer changes no rows in this replica, so Barra is still pending and can be
  // opened again, this time from its own row.
  await openMenu('Barra', 'Resolver esta diferencia');
  await expect.element(button('Aplicar')).toBeVisible();
});

test('a count that waits for its upload says so, and a failed read is no empty record', async () => {
  // A null status stands for a line the server has not judged. Agua also has a first count, 4,
  // that differs from the final 5, so both must be shown.
  const { replica } = await renderScreen(<CountDetailPage id={COUNT_ID} />, {
    rows: {
      ...COUNT_ROWS,
      inventoryCounts: [{ ...COUNT_ROWS.inventoryCounts![0], status: 'SUBMITTED', shrink_units: 0, surplus_units: 0 }],
      inventoryCountLines: [
        countLine('agua', { status: null, expected_qty_server: null, difference_qty: null, first_counted_qty: 4 }),
        countLine('barra', { status: 'NOT_FOUND', not_found: true, counted_qty: null, difference_qty: null }),
      ],
    },
  });
  await expectText('Sin enviar');
  await expect.element(row('Agua')).toHaveTextContent('contó 5 · sistema 6Contó 4, recontó 5Pendiente de aplicar');
  // The text appears twice because the count and the status both say it, with the empty difference
  // and reason between them.
  await expect.element(row('Barra')).toHaveTextContent('No se encontróNo se encontró');
  // The lines were already on screen; the failure must replace them with its own message and not
  // with the one for an empty count.
  await replica.failReads('inventoryCountLines');
  await expectText(READ_FAILED_TEXT);
  await expectNoText('Este conteo no tiene productos');
});
