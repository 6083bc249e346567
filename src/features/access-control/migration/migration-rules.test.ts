/*
 * Checks the rules behind the migration dialog as plain functions, without a page: which adapter
 * and addresses are proposed, which proposals are refused, how progress pushes change the steps,
 * and how errors are explained. Most tests are tables whose rows change one shared valid base, so
 * that a row fails for its own reason only.
 */
import { expect, test } from 'vitest';
import { GYM_NIC, TERMINAL_NIC } from '@/common/testing/network-profiles';
import type { MoveStep } from '@main/bridge/types/terminal-network.types';
import { offersSearch, retryLabelOf } from '../public/use-device-ip-migration';
import { applyMoveProgress, ipMigrationSteps, type MigrationStep } from './migration-progress';
import { type MigrationProposal, proposeMigration, validateMigrationProposal } from './migration-proposal';
import { moveErrorExplanation } from './move-error-explanation';

/**
 * Lies outside the gym adapter's network, so reaching it takes a borrowed address.
 */
const FACTORY = '192.0.0.64';
const facts = { nics: [GYM_NIC], currentIp: FACTORY, freeIp: null, reachable: false };

test('an unreachable terminal is proposed the first free address and a borrowed one to reach it', () => {
  expect(proposeMigration({ ...facts, freeIp: 'nonsense' })).toEqual({
    nic: GYM_NIC,
    ipAddress: '192.168.1.200',
    subnetMask: '255.255.255.0',
    gateway: '192.168.1.1',
    needsTempAccess: true,
    tempIp: '192.0.0.250',
    interruptsInternet: true,
  });
});

/**
 * A copy of the gym adapter under another name, so that a row differs only in the traits it lists.
 */
const named = (interfaceAlias: string, changes = {}) => ({ ...GYM_NIC, interfaceAlias, ...changes });

// The rows follow the order of preference: the user's choice, the suggested adapter, a fixed
// address with a gateway, any gateway, a private network, the first physical one. The expected
// adapter is never first in its list, so simply taking the first would fail.
test.each([
  [{ nics: [GYM_NIC, TERMINAL_NIC], suggestedAlias: 'Ethernet', preferredAlias: 'Ethernet 2' }, 'Ethernet 2'],
  [{ nics: [GYM_NIC, TERMINAL_NIC], suggestedAlias: 'Ethernet 2' }, 'Ethernet 2'],
  [{ nics: [GYM_NIC, named('Fija', { dhcpEnabled: false })] }, 'Fija'],
  [{ nics: [named('VPN', { isVirtual: true }), TERMINAL_NIC, GYM_NIC] }, 'Ethernet'],
  [{ nics: [TERMINAL_NIC, named('Privada', { hasDefaultGateway: false })] }, 'Privada'],
  [{ nics: [named('VPN', { isVirtual: true }), TERMINAL_NIC] }, 'Ethernet 2'],
  [{ nics: [] }, undefined],
])('the adapter of a proposal, case %#', (given, alias) => {
  expect(proposeMigration({ ...facts, ...given }).nic?.interfaceAlias).toBe(alias);
});

/**
 * Stands in for null, so that accepted and refused rows share one `toContain`.
 */
const ACCEPTED = 'accepted';

test.each<[Partial<MigrationProposal>, string]>([
  [{}, ACCEPTED],
  [{ nic: null }, 'No se detectó una tarjeta'],
  [{ ipAddress: '' }, 'La IP de destino no es válida.'],
  [{ subnetMask: '255.255.0.255' }, 'La máscara de subred no es válida.'],
  [{ gateway: '192.168.1' }, 'El gateway no es válido.'],
  [{ ipAddress: '192.168.1.10 ' }, 'Esa es la IP de esta computadora'],
  [{ ipAddress: ' 192.168.1.201' }, 'Esa IP ya está asignada'],
  [{ ipAddress: FACTORY }, 'en la misma red que esta computadora (192.168.1.10)'],
  [{ ipAddress: '192.168.2.5', subnetMask: '255.255.0.0' }, 'en la misma red que esta computadora'],
  [{ ipAddress: '192.168.1.0' }, 'reservada para la red'],
  [{ ipAddress: '192.168.1.255', subnetMask: '255.255.0.0' }, 'reservada para la red'],
  [{ ipAddress: '192.168.1.1', gateway: null }, 'Esa es la IP del router'],
  [{ tempIp: null }, 'No se pudo calcular la IP temporal'],
  [{ tempIp: '192.0.1.250' }, 'La IP temporal debe estar en la red actual'],
  [{ needsTempAccess: false, tempIp: null }, ACCEPTED],
])('checking a proposal with %j', (changes, fault) => {
  const proposal = { ...proposeMigration(facts), ...changes };
  // `FACTORY` is both a registered address and the current one: a terminal's own address is not
  // "taken", so that row gets as far as the network check.
  expect(validateMigrationProposal(proposal, ['192.168.1.201', FACTORY], FACTORY) ?? ACCEPTED).toContain(fault);
});

// A sign gives `ok` and a name the step; the statuses stand in the order of the five steps. After
// '-temp-ip' nothing is running, so '-error' falls on the first pending step. In the last row
// nothing is running or pending, so '-error' changes nothing.
test.each<[string, string]>([
  ['', 'running pending pending pending pending'],
  ['+temp-ip +set-network -reprobe', 'ok ok running pending pending'],
  ['+temp-ip +set-network -reprobe +reprobe', 'ok ok ok running pending'],
  ['+reprobe', 'ok ok ok running pending'],
  ['+temp-ip +set-network -reprobe +cleanup-temp-ip', 'ok ok running pending ok'],
  ['+temp-ip -error +cleanup-temp-ip', 'ok error pending pending ok'],
  ['-temp-ip -error', 'error error pending pending pending'],
  ['+persist -cleanup-temp-ip -error', 'ok ok ok ok error'],
])('the steps after "%s"', (pushes, statuses) => {
  let steps: readonly MigrationStep[] = ipMigrationSteps({ needsTempAccess: true, willPersist: true });
  // Splitting the empty string gives one empty entry, which the filter removes.
  for (const push of pushes.split(' ').filter(Boolean))
    steps = applyMoveProgress(steps, { step: push.slice(1) as MoveStep, ok: push.startsWith('+') });
  expect(steps.map(({ status }) => status).join(' ')).toBe(statuses);
});

test('a reachable, unregistered terminal has two steps, and a push for another changes none', () => {
  const steps = ipMigrationSteps({ needsTempAccess: false, willPersist: false });
  expect(steps.map(({ key }) => key)).toEqual(['set-network', 'reprobe']);
  // 'persist' is not among these two steps, so the push finds nothing to change.
  expect(applyMoveProgress(steps, { step: 'persist', ok: true })).toEqual(steps);
});

// "Cancel" is matched in any case, but it changes the title only for some codes: the last row
// keeps the general one.
test.each([
  ['MOVE_TEMP_IP_FAILED', 'Elevación CANCELADA por el usuario', 'Se canceló el permiso de administrador'],
  ['MOVE_TEMP_IP_FAILED', 'Acceso denegado', 'No se pudo preparar el acceso temporal'],
  ['PREVIEW_WRITE_BLOCKED', 'cancelado', 'No se pudo migrar el terminal'],
])('%s with "%s" is explained', (code, message, title) => {
  expect(moveErrorExplanation(code, message)).toMatchObject({ title, recovery: 'retry' });
});

test('a terminal that is silent at its known address may have moved already, so the search is offered', () => {
  const info = moveErrorExplanation('MOVE_ERROR', 'DEVICE_OFFLINE: No se pudo conectar.');
  // The anchor proves that the code in front of the message has been cut off.
  expect(info.hint).toMatch(/^No se pudo conectar\./);
  expect([retryLabelOf(info), offersSearch(info)]).toEqual(['Reintentar', true]);
});
