/*
 * Renders the agreements page over seeded rows and follows three paths: counting and searching, a
 * read that fails, and a creation whose first write fails. Tests act either through the page, as a
 * user would, or through the replica behind it, and then wait for the screen to follow. The rows
 * are shared by the tests, while the screen and its replica are rendered anew in each one.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { READ_FAILED_TEXT } from '@/common/async/read';
import { renderScreen } from '@/common/testing/render-screen';
import { agreementRows, dayFromToday } from '../testing/agreement-rows';
import { CorporateAgreementsPage } from './corporate-agreements-page';

/**
 * The expiry days sit on both sides of each limit. Ana, at 30 days, is the one verification about
 * to expire, and Beto, at 31, falls just outside. The row expects 2 members, without expired Ceci
 * and revoked Dora, while the tile expects the 3 links that are not revoked.
 */
const rows = agreementRows({
  agreement: { tax_id: 'ABA010101', valid_until: '2030-05-31' },
  tiers: [
    { min_members: 1, percentage: 8 },
    { min_members: 3, label: 'Plata', percentage: 12 },
  ],
  links: {
    Ana: { verification_expires_at: dayFromToday(30) },
    Beto: { verification_expires_at: dayFromToday(31) },
    Ceci: { verification_expires_at: dayFromToday(-1) },
    Dora: { verification_expires_at: dayFromToday(1), status: 'REVOKED' },
  },
});

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
});

test('the list shows the tier that the counted members reach, and follows their changes', async () => {
  const screen = await renderScreen(<CorporateAgreementsPage />, { rows });
  const row = screen.getByRole('row', { name: /Aeropartes/ });
  await expect.element(row).toHaveTextContent('Escalonado · 2 tramos21+8%hasta 31 may 2030Activo');
  await expect
    .element(screen.container)
    .toHaveTextContent('Convenios activos1Socios acreditados3Verificaciones por vencer1');

  // Dora expires tomorrow, so making her active lifts the count from 2 to 3, the minimum of
  // «Plata».
  await screen.replica.sync({
    corporateAgreementMembers: [{ id: 'Dora', status: 'ACTIVE' }],
    corporateAgreements: [{ name: 'Clínica', code: 'CLI' }],
  });
  await expect.element(row).toHaveTextContent('3Plata12%');
  await expect.element(screen.getByText('Clínica')).toBeVisible();
  // Found through the tax id ABA010101, in another case than it was stored.
  await screen.getByPlaceholder('Buscar...').fill('aba01');
  await expect.element(screen.getByText('Clínica')).not.toBeInTheDocument();
  await expect.element(row).toBeVisible();
});

test('accreditations that cannot be read show as a failure, not as agreements without members', async () => {
  const screen = await renderScreen(<CorporateAgreementsPage />, { rows, unreadable: ['corporateAgreementMembers'] });
  await expect.element(screen.getByText(READ_FAILED_TEXT)).toBeVisible();
  await expect.element(screen.getByText('No se pudieron leer los totales de convenios')).toBeVisible();
  expect(screen.getByText('Aeropartes').query()).toBeNull();
});

test('a new agreement is kept in the form when it cannot be stored, and opens once it is', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const screen = await renderScreen(<CorporateAgreementsPage />, { rows });
  await screen.getByRole('button', { name: 'Nuevo convenio' }).click();
  await expect.element(screen.getByLabelText('Empresa *')).toHaveFocus();
  // The outer spaces here and the lower case of the code below must be gone from the stored row.
  await screen.getByLabelText('Empresa *').fill(' Clínica ');
  await screen.getByLabelText('Código *').fill('cli');
  await screen.getByRole('checkbox', { name: 'Mensual · $500.00' }).click();
  screen.replica.failWrites();
  await screen.getByRole('button', { name: 'Crear convenio' }).click();
  await expect.element(screen.getByText('No se pudo crear el convenio').first()).toBeInTheDocument();

  screen.replica.repair();
  await screen.getByRole('button', { name: 'Crear convenio' }).click();
  // Two entries are the starting page and the detail page, so the failed attempt must not have
  // navigated.
  await expect.poll(() => screen.history).toHaveLength(2);
  const writes = await screen.replica.writes();
  // Matching against an array of one also proves that the failed attempt left no second write.
  expect(writes).toMatchObject([{ data: { name: 'Clínica', code: 'CLI', allowed_membership_ids: '["month"]' } }]);
  expect(screen.history[1]).toBe(`/corporate-agreements/${writes[0]!.id}`);
});
