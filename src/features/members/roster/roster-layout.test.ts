/*
 * Checks the conversion of one member into a row, and the file's name, with plain values and no
 * replica. The day and the zone are fixed, so the results don't depend on the clock.
 */
import { expect, test } from 'vitest';
import { rosterExportRow, rosterFileName } from './roster-layout';

const rowOf = (member: Parameters<typeof rosterExportRow>[0]) =>
  rosterExportRow(member, '2026-03-10', 'America/Mexico_City');

// The cases show that the status is trimmed and its case ignored, and that a membership still
// counts on its last day: until 10 March it is «Por vencer», until the 9th «Vencida».
test.each([
  ['frozen ', '2026-09-01', null, 'Congelada'],
  ['CANCELLED', '2026-09-01', null, 'Cancelada'],
  ['SUSPENDED', '2026-09-01', null, 'Sin membresía'],
  ['EXPIRED', null, null, 'Sin membresía'],
  ['ACTIVE', '2026-09-01', '2026-03-11', 'Por empezar'],
  ['ACTIVE', '2026-03-10', '2026-02-10', 'Por vencer'],
  ['ACTIVE', '2026-03-09', '2026-02-10', 'Vencida'],
  ['ACTIVE', '2026-09-01', '2026-02-10', 'Vigente'],
])('a membership %s until %s from %s is "%s"', (status, until, from, label) => {
  const member = { membership_status: status, membership_expiration_date: until, membership_start_date: from };
  expect(rowOf(member).estado).toBe(label);
});

// At 02:16 UTC on the 10th it is 20:16 on the 9th in Mexico City. '26' is too short to be a day.
test("the last visit falls on the gym's day, and other dates keep the day that they name", () => {
  const member = { last_check_in: '2026-03-10 02:16:50.27Z', user_birth_date: '1990-05-01T00:00:00Z', join_date: '26' };
  expect(rowOf(member)).toMatchObject({
    ultima_visita: '2026-03-09',
    fecha_nacimiento: '1990-05-01',
    fecha_inscripcion: '',
  });
  expect(rowOf({})).toMatchObject({ ultima_visita: '', visitas: 0, genero: '' });
});

test.each([
  ['Gimnasio Ñandú & Co.', 'padron-gimnasio-nandu-co-2026-03-10.xlsx'],
  ['../**', 'padron-gimnasio-2026-03-10.xlsx'],
])('the roster of "%s" is named %s', (gym, name) => expect(rosterFileName(gym, '2026-03-10')).toBe(name));
