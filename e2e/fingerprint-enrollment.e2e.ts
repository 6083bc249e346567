/*
 * Registers a fingerprint through the member list of a demo gym, with a simulated reader and a
 * simulated terminal in place of hardware. The first finger already belongs to another person on
 * the terminal and has to be refused; the second has to reach the terminal and, once it opens
 * there, change the member's status on the server. The inner helper runs the same capture for both
 * fingers, so the template is the only difference between them.
 */
import { expect, test } from 'vitest';
import { members } from '../main/powersync/tables/members.tables';
import { templateOf } from '../service/devices/simulated-reader';
import { VERDICTS } from '../service/devices/terminal/simulated-terminal';
import { openGym } from './gym';

test("reception enrols a member's finger from the list, after one that belongs to somebody else", async () => {
  const { page, store, network, addTerminal, menu, see, pressButton } = await openGym({ members: 30, as: 'gerencia' });
  const member = store.get<{ id: string; member_number: string; device_employee_no: string; branch: string }>(
    `SELECT id, member_number, device_employee_no, preferred_branch_id AS branch FROM members
      WHERE deleted_at IS NULL AND status = 'ACTIVE' AND membership_status = 'ACTIVE' AND device_employee_no IS NOT NULL
      ORDER BY member_number LIMIT 1`,
  )!;
  // The status starts as REGISTERED so that the change to ACTIVE at the end can only come from the
  // finger being presented.
  store.transaction(() => store.update(members, member.id, { access_control_status: 'REGISTERED' }));
  const terminal = await addTerminal(member.branch, { name: 'Entrada', heartbeatMs: 0 });
  terminal.putPerson('7', 'Tecnico');
  // The reader is later touched with this same template name, which makes the terminal find the
  // finger under number 7.
  terminal.state.fingerprints['7'] = { 1: templateOf('taken') };
  const statusOnServer = () => store.get('SELECT access_control_status AS status FROM members WHERE id = ?', member.id);

  await menu('Socios').click();
  const search = page.getByPlaceholder('Buscar...');
  await search.fill(member.member_number);
  await search.press('Enter');
  await page
    .getByRole('row', { name: member.member_number })
    .getByRole('button', { name: 'Acciones del socio' })
    .click();
  await page.getByRole('menuitem', { name: 'Registrar Huella' }).click();
  // Test mode starts no reader service.
  await pressButton('Reintentar servicio');
  await see('Servicio Activo');

  async function enrol(finger: string) {
    await pressButton('Capturar Huella');
    // Touches count only for a reader that waits for a finger, so the capture must have begun
    // before the three of them.
    await expect.poll(() => network.reader.isWaiting).toBe(true);
    for (let touches = 0; touches < 3; touches++) network.reader.touch(finger);
    await pressButton('Registrar en Dispositivo');
  }
  await enrol('taken');
  await page.getByText('«Entrada» para otra persona (número 7 en el terminal)').waitFor();
  // The refusal must leave the member's status as it was.
  expect(statusOnServer()).toEqual({ status: 'REGISTERED' });
  await pressButton('Recapturar');
  await enrol('own');
  await see('Huella registrada en dispositivo');

  // Presenting the finger shows that the terminal really holds the template, beyond what the page
  // says.
  expect(await terminal.presentFinger(templateOf('own'))).toBe(VERDICTS.fingerprint);
  await expect.poll(statusOnServer).toEqual({ status: 'ACTIVE' });
});
