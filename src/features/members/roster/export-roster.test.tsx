/*
 * Runs the whole export against a seeded replica and reads the saved file back, so the query, the
 * row layout and the workbook are tested together. The download is caught at the browser's edge:
 * the blob given to createObjectURL is the file.
 */
import { read, utils } from '@e965/xlsx';
import { expect, test, vi } from 'vitest';
import { renderScreen } from '@/common/testing/render-screen';
import { exportRoster } from './public/export-roster';

/**
 * The link's click is silenced so that nothing is really downloaded. The list returned fills up
 * later, as files are saved, so it must be taken before the export.
 */
function catchDownloads() {
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue();
  return vi.spyOn(URL, 'createObjectURL').mock.calls;
}

test('the file has every live member in the order of their numbers, and a summary by state', async () => {
  const downloads = catchDownloads();
  // A far expiration keeps these memberships in force on whatever day the test runs.
  const current = { membership_status: 'ACTIVE', membership_expiration_date: '2999-01-01' } as const;
  await renderScreen(null, {
    rows: {
      memberships: [
        { id: 'monthly', name: 'Mensual' },
        { id: 'gone', name: 'Antiguo', deleted_at: '2025-01-01T00:00:00Z' },
      ],
      users: [
        { id: 'ana', name: 'Ana', last_name: 'Peña', phone: '0448123456', gender: 'FEMALE' },
        { id: 'beto', name: '=1+1', last_name: '' },
      ],
      members: [
        { member_number: '10', user_id: 'ana', current_membership_id: 'monthly', total_check_ins: 12, ...current },
        { member_number: '11', user_id: 'beto', current_membership_id: 'gone', ...current },
        { member_number: '9', membership_expiration_date: null },
        { member_number: '8', deleted_at: '2025-01-01T00:00:00Z' },
      ],
    },
  });

  expect(await exportRoster()).toMatchObject({ socios: 3 });
  const { Sheets } = read(await (downloads[0]![0] as Blob).arrayBuffer());
  // Ordered as plain text, '10' and '11' would come before '9'. Number 8 is deleted and left out,
  // the deleted plan gives no name, and '=1+1' comes back as text, not as the result of a formula.
  expect(utils.sheet_to_json(Sheets.Socios!)).toMatchObject([
    { folio: '9', estado: 'Sin membresía', fecha_vencimiento: '' },
    {
      folio: '10',
      nombre: 'Ana Peña',
      telefono: '0448123456',
      tipo_membresia: 'Mensual',
      genero: 'Mujer',
      visitas: 12,
    },
    { folio: '11', nombre: '=1+1', tipo_membresia: '', estado: 'Vigente' },
  ]);
  // The five rows skipped are the title, a blank one, the gym, the moment and the day.
  expect(utils.sheet_to_json(Sheets['Acerca de']!, { header: 1 }).slice(5, 8)).toEqual([
    ['Socios', 3],
    ['  Vigente', 2],
    ['  Sin membresía', 1],
  ]);
});

test('members that cannot be read save no empty file', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const downloads = catchDownloads();
  await renderScreen(null, { unreadable: ['members'] });
  await expect(exportRoster()).rejects.toThrow('No se pudo leer el padrón de la réplica');
  expect(downloads).toEqual([]);
});
