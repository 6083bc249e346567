/*
 * Renders the settings dialog in a browser and checks what it shows, when it lets the user save
 * and what it sends. Stored settings and sales enter as rows of a test replica, while a save goes
 * to a fake server whose answer the test picks. The tests cover a branch with settings, one
 * without, a replica that has not synced and a table that can't be read.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { DAY_MS } from '@/common/days/time-zones';
import { installFakeServer, refusal, writesOf } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field, press } from '@/common/testing/screen-actions';
import { replicaWithStatus } from '@/common/testing/test-replica';
import type { TestRows } from '@/common/testing/test-rows';
import { InventoryConfigDialog } from './inventory-config-dialog';

/**
 * The thresholds lie on either side of the 12 days that the water lasts, so the product starts out
 * as due soon.
 */
const STORED = { id: 'c1', branch_id: 'b1', critical_threshold: 10, warning_threshold: 15, expiry_alert_days: 21 };
const SAVE = 'PUT /inventory-projection-config/b1';

/**
 * Counted back from now, one sale for today and one for each of the 89 days before, so the rate
 * stays one a day whenever the test runs.
 */
const DAYS = Array.from({ length: 90 }, (_, days) => ({
  id: `s${days}`,
  created_at: new Date(Date.now() - days * DAY_MS).toISOString(),
}));

/** One piece a day: the stock lasts 12 days. */
const WATER: TestRows = {
  products: [{ id: 'water', name: 'Agua', current_stock: 12, created_at: '2020-01-01T00:00:00Z' }],
  salesPublic: DAYS.map((sale) => ({ ...sale, status: 'COMPLETED' })),
  saleDetailsPublic: DAYS.map(({ id }) => ({
    id: `${id}-line`,
    sale_id: id,
    item_type: 'PRODUCT',
    item_reference_id: 'water',
    quantity: 1,
  })),
};

/**
 * Holds the open state as a screen would, so that the dialog can really close.
 */
function Opened() {
  const [open, setOpen] = useState(true);
  return <InventoryConfigDialog open={open} onOpenChange={setOpen} />;
}

/**
 * The parent's text joins label and figures without spaces, which is why the tests expect strings
 * such as "Pronto1".
 */
const tile = (label: string) => page.getByRole('term').filter({ hasText: label }).element().parentElement!;

test('the preview shows what would change before anything is saved', async () => {
  const requests = installFakeServer({ [SAVE]: () => refusal(422, 'El servidor está en mantenimiento') });
  await renderScreen(<Opened />, { rows: { ...WATER, inventoryProjectionConfig: [STORED] } });
  await expect.poll(() => tile('Pronto').textContent).toBe('Pronto1');
  await expect.element(button('Guardar cambios')).toBeDisabled();

  // With 12 days of stock, a limit of 15 makes the water urgent: one product now, none before.
  await field('Urgente si alcanza para').fill('15');
  await expect.poll(() => tile('Urgentes').textContent).toBe('Urgentesantes 01');
  // It never lies below the urgent one, and stays when that one goes back.
  await expect.element(field('Pronto si alcanza para')).toHaveValue('16');
  await field('Urgente si alcanza para').fill('12');
  await expect.element(field('Pronto si alcanza para')).toHaveValue('16');

  // The refusal must leave the dialog open with the draft intact, so that cancelling still asks
  // first.
  await button('Guardar cambios').click();
  await expectText('El servidor está en mantenimiento');
  await press(button('Cancelar'));
  await press(button('Seguir editando'));
  await expect.element(field('Urgente si alcanza para')).toHaveValue('12');
  expect(writesOf(requests)).toMatchObject([
    {
      name: SAVE,
      body: {
        historicalDays: 90,
        safetyBufferDays: 3,
        reorderCoverageDays: 30,
        criticalThreshold: 12,
        warningThreshold: 16,
        deadStockThresholdDays: 60,
        expiryMarginDays: 3,
        expiryAlertDays: 21,
      },
    },
  ]);
  // The match above ignores extra fields; the count proves that neither the id nor the branch
  // travels in the body.
  expect(Object.keys(writesOf(requests)[0]!.body)).toHaveLength(8);
});

test('a branch without settings saves its first ones', async () => {
  const requests = installFakeServer({ [SAVE]: () => ({}) });
  await renderScreen(<Opened />);
  await expectText('Esta sucursal todavía no tiene configuración guardada');
  // Nothing was edited: a first save is allowed without changes.
  await button('Guardar cambios').click();
  await expectText('Configuración guardada');
  await expectNoText('Así quedaría hoy');
  expect(writesOf(requests)).toMatchObject([{ body: { criticalThreshold: 10, expiryAlertDays: 30 } }]);
});

test('before the first sync nobody knows whether it has settings', async () => {
  // An unsynced replica has no row either, which must not pass for a branch without settings.
  await renderScreen(<Opened />, { replica: await replicaWithStatus({ hasSynced: false }) });
  await expectText('Cargando la configuración guardada…');
  await expect.element(button('Guardar cambios')).toBeDisabled();
  await expect.element(button('Restaurar predeterminados')).toBeDisabled();
});

test("settings that can't be read are not replaced by the defaults", async () => {
  await renderScreen(<Opened />, { rows: WATER, unreadable: ['inventoryProjectionConfig'] });
  await expectText('No se pudo leer la configuración guardada.');
  await expect.element(button('Guardar cambios')).toBeDisabled();
});
