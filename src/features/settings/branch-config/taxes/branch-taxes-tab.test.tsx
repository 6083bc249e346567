/*
 * Drives the whole tab in a browser page, with a fake server that records the requests and a test
 * replica that supplies the rows. The two stay separate: an answer from the server changes no row,
 * so a test calls replica.sync to play the part of the data coming back. That lets the tests tell
 * apart a save that is waiting, one that is stored but not yet synced, and one that is visible
 * here. The remaining tests cover the typed rate, the states that block editing and the list of
 * products with their own tax.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer, refusal } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field } from '@/common/testing/screen-actions';
import { replicaWithStatus } from '@/common/testing/test-replica';
import { BranchTaxesTab } from './branch-taxes-tab';

const confirmed_at = '2026-01-05T18:00:00Z';
/**
 * Without confirmed_at this row reads as put there by the installation; adding the date, as rows
 * does, makes it the gym's own choice. It has no branch_id, so it belongs to the gym.
 */
const seeded = { id: 't1', name: 'IVA', tax_type: 'VAT', rate: 0.16 } as const;
const rows = { taxRates: [{ ...seeded, confirmed_at }] };
const tab = <BranchTaxesTab gymId="g1" branchId="b1" />;

const save = button('Guardar impuestos');
const radio = (name: string) => page.getByRole('radio', { name });
const confirm = () => page.getByRole('alertdialog').getByRole('button', { name: 'Guardar impuestos' }).click();
const expectSaved = () => expect.element(page.getByText('Guardado', { exact: true })).toBeVisible();
const PENDING = 'Esperando a que esta sucursal confirme el cambio…';

test('a branch that follows the gym gets a rate of its own, which is saved once the replica shows it', async () => {
  const requests = installFakeServer({ 'POST /tax-rates': () => ({}) });
  const { replica } = await renderScreen(tab, { rows });
  await expectText('Esta sucursal sigue lo que tiene puesto el gimnasio');
  await radio('IVA 16 %').click();
  // The click leaves the focus on the 16 % radio, so the arrow moves the choice on to 8 %.
  await userEvent.keyboard('{ArrowRight}');
  // 100 / 1.08 is 92.59, the base without tax.
  await expectText('$92.59');
  await save.click();
  await expectText('Esta sucursal deja de seguir lo que tiene puesto el gimnasio.');
  await confirm();
  // toMatchObject also compares the length of the array, so a second request would fail here.
  await expect.poll(() => requests).toMatchObject([{ name: 'POST /tax-rates', body: { branchId: 'b1', rate: 0.08 } }]);
  await expectText(PENDING);
  // The branch's own row is what turns the waiting text into "Guardado"; the server's answer alone
  // doesn't.
  await replica.sync({ taxRates: [{ ...seeded, id: 't2', branch_id: 'b1', rate: 0.08, confirmed_at }] });
  await expectSaved();
  await expect.element(save).toBeDisabled();
});

test("the gym's card doesn't speak of following the gym, and sees a save that only confirms its rate", async () => {
  const requests = installFakeServer({ 'PUT /tax-rates/t1': () => ({}) });
  const { replica } = await renderScreen(tab, { rows: { taxRates: [seeded] } });
  await button('Configurar el impuesto de todo el gimnasio').click();
  await button('Sí, es el correcto').click();
  await expect.poll(() => requests).toMatchObject([{ name: 'PUT /tax-rates/t1', body: { rate: 0.16 } }]);
  await expectText(PENDING);
  // Only confirmed_at differs from the first rows. The rate was 16 % all along, so the save has to
  // be recognised by the regime's origin.
  await replica.sync(rows);
  await expectSaved();
  await expect.element(save).toBeDisabled();
  await radio('Sin impuestos').click();
  await save.click();
  await expectText('Las demás sucursales.');
  // The gym's card still opens the dialog, but none of the texts about another branch or about
  // following the gym may appear.
  await expectNoText(/Otra sucursal|Esta sucursal sigue|deja de seguir/);
});

test('a slow save is called stored only once the server has answered, and a refused one never', async () => {
  // Holds the resolver of each request, so the test decides when the server answers.
  const answers: ((answer: unknown) => void)[] = [];
  installFakeServer({ 'POST /tax-rates': () => new Promise((resolve) => answers.push(resolve)) });
  await renderScreen(tab, { rows });
  // Only the timeouts are faked, and they keep advancing with real time, so the polling assertions
  // go on working.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  // The refusal comes first because it stores nothing, which leaves the same save possible in the
  // second round. No radio is clicked: the branch follows the gym, so saving the same 16 % already
  // counts as a change.
  for (const [answer, outcome] of [
    [refusal(409, 'Ahora no.'), 'Ahora no.'],
    [{}, 'El cambio quedó guardado, pero esta terminal aún no lo recibe de vuelta.'],
  ] as const) {
    await expectNoText('El cambio quedó guardado');
    await save.click();
    await confirm();
    await expect.poll(() => answers).toHaveLength(1);
    // Eight seconds pass with the request unanswered, and the text must still be the waiting one.
    await vi.advanceTimersByTimeAsync(8000);
    await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
    await expectText(PENDING);
    // Taking the resolver out empties the list, so the next round's wait for a length of one can
    // only be met by its own request.
    answers.pop()!(answer);
    await expectText(outcome);
    await expectNoText(PENDING);
  }
});

test('a typed rate is checked, and stays underneath when the tax is hidden', async () => {
  const requests = installFakeServer({ 'POST /tax-rates': () => ({}) });
  await renderScreen(tab);
  await expectText('Nadie ha elegido el impuesto');
  // With no rates in the replica the default is charged, but it isn't shown as a choice.
  await expect.element(page.getByRole('radio', { checked: true })).not.toBeInTheDocument();
  await button('Necesito otra tasa').click();
  // Three decimals are refused, which catches a fraction typed in place of a percentage.
  await field('Tasa (%)').fill('0.125');
  await expectText('con dos decimales como máximo');
  await expect.element(save).toBeDisabled();
  await field('Tasa (%)').fill('12.5');
  await expectText('$88.89');
  await radio('Sin impuestos').click();
  await expectNoText('Base sin impuesto');
  await save.click();
  await confirm();
  // The 12.5 typed before "Sin impuestos" was picked travels along as 0.125.
  await expect.poll(() => requests).toMatchObject([{ body: { rate: 0.125, factorType: 'SIN_DESGLOSE' } }]);
});

// The rows hold a confirmed rate in both cases, so only the sync status can be what blocks the
// card.
test.for([
  [{ hasSynced: false, connected: true }, 'Aún no se sabe qué tiene guardado esta sucursal'],
  [{ hasSynced: true, connected: false }, 'El impuesto de la sucursal se guarda en línea'],
] as const)('with %j nothing can be chosen', async ([status, notice]) => {
  await renderScreen(tab, { replica: await replicaWithStatus(status, rows) });
  await expectText(notice);
  await expect.element(radio('IVA 8 %')).toBeDisabled();
  await expect.element(save).toBeDisabled();
});

test('of the products with a tax of their own the first eight show, and all are counted', async () => {
  // Product 0 inherits its tax and isn't counted, which leaves nine. Eight are shown, so product 9
  // falls past the limit; product 1 is the one that isn't taxable.
  const products = Array.from({ length: 10 }, (_, at) => ({
    id: `p${at}`,
    name: `Barra ${at}`,
    tax_mode: at === 0 ? ('INHERIT' as const) : ('CUSTOM' as const),
    taxable: at !== 1,
  }));
  await renderScreen(tab, { rows: { products } });
  await expectText('Se muestran los primeros 8 de 9.');
  await expectText('No cobra impuesto');
  await expectNoText(/Barra [09]/);
});
