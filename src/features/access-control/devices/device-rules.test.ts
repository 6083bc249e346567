/*
 * Checks the decisions behind the terminal list as plain functions, without rendering: how full a
 * terminal is, which retention text is accepted, which badge and repair button a row gets, what to
 * do about the cabling and when the last connection was. Most cases are tables of input and
 * expected answer. `presenceOf` and `profileOf` build complete objects from the few fields that a
 * case names.
 */
import { expect, test } from 'vitest';
import { parseRetentionDays } from '@/common/rules/access/terminal-retention';
import { profileOf, UNPLUGGED_NIC } from '@/common/testing/network-profiles';
import type { TerminalPresence } from '@main/bridge/types/terminal-status.types';
import { pathChangeOf, presenceOf } from '../status/testing/presences';
import { capacityTone } from './capacity-tone';
import {
  hostNetworkStateFor,
  lastConnectionOf,
  rowPresenceModel,
  terminalConnectionAction,
} from './connection-guidance';

const READ_AT = '2026-03-09T15:00:00.000Z';
const LATER = '2026-03-09T16:00:00.000Z';

// The share is rounded for display but judged unrounded: 1349 of 1500 is 89.93 %, shown as 90 yet
// still 'ok', and 1350 is exactly 90 % and 'casi-lleno'. 1600 of 1500 is capped at 100. A maximum
// of 0 or a missing reading time gives 'sin-leer' whatever the count.
test.each([
  [1349, 1500, READ_AT, 'ok', 90],
  [1350, 1500, READ_AT, 'casi-lleno', 90],
  [1500, 1500, READ_AT, 'lleno', 100],
  [1600, 1500, READ_AT, 'lleno', 100],
  [9, 10, READ_AT, 'casi-lleno', 90],
  [5, 0, READ_AT, 'sin-leer', 0],
  [5, 1500, null, 'sin-leer', 0],
])('%i persons of %i, read at %s', (currentPersons, maxPersons, capacityCheckedAt, tono, porcentaje) => {
  const figures = { currentPersons, maxPersons, capacityCheckedAt, currentFingerprints: null, maxFingerprints: null };
  expect(capacityTone(figures, 90)).toMatchObject({ tono, porcentaje });
});

// Spaces and leading zeros are accepted, and 0 and 3650 are the outermost values. Everything else
// gives null, including '1e2', which a plain `Number()` would read as 100.
test.each([
  [' 030 ', 30],
  ['0', 0],
  ['3650', 3650],
  ...['3651', '-1', '12.5', '1e2', ''].map((text) => [text, null] as [string, null]),
])('the retention text "%s"', (text, days) => {
  expect(parseRetentionDays(text)).toBe(days);
});

const topologyChange = pathChangeOf();
const OUTSIDE = { kind: 'out-of-subnet' } as const;

// Each row gives presence, badge and button; one column is enough for the button because the two
// prompts exclude each other. When several badges could apply, flapping wins over silent events,
// those over a changed USB path, and that over being outside the subnet. Migration is offered only
// together with the 'out-of-subnet' badge.
test.each<[Partial<TerminalPresence> | undefined, string | undefined, 'migrate' | 'address' | null]>([
  [undefined, 'out-of-subnet', 'migrate'],
  [{}, undefined, null],
  [{ addressingType: 'dynamic' }, undefined, 'address'],
  [{ eventsSilentSince: READ_AT, topologyChange }, 'events-silent', null],
  [{ eventsSilentSince: READ_AT, flapping: true, addressingType: 'dynamic' }, 'flapping', 'address'],
  [{ topologyChange }, 'usb-path-changed', null],
  [{ state: 'LINK_DOWN', addressingType: 'dynamic' }, undefined, null],
  [{ state: 'ABSENT' }, undefined, 'address'],
  [{ state: 'ABSENT', flapping: true }, 'flapping', null],
  [{ state: 'ABSENT', credentialsRefused: true }, undefined, null],
  [{ state: 'ABSENT', topologyChange }, 'usb-path-changed', null],
  [{ state: 'NO_IP', topologyChange }, 'usb-path-changed', 'address'],
  [{ state: 'NO_IP', flapping: true }, 'flapping', 'address'],
  [{ state: 'OFF_SUBNET' }, 'out-of-subnet', 'migrate'],
  [{ state: 'OFF_SUBNET', topologyChange }, 'usb-path-changed', null],
  [{ state: 'OFF_SUBNET', flapping: true }, 'flapping', null],
  [{ state: 'IP_CHANGED' }, undefined, null],
])('the row of a terminal outside the subnet, with the presence %j', (presence, badge, button) => {
  // `presence &&` keeps the first case undefined; `presenceOf(undefined)` would build a presence
  // instead.
  const model = rowPresenceModel(presence && presenceOf(presence), OUTSIDE);
  expect([model.secondary?.kind, model.allowMigrationPrompt, model.allowAddressPrompt]).toEqual([
    badge,
    button === 'migrate',
    button === 'address',
  ]);
});

test('a terminal on the network of an adapter without a cable is unplugged, not outside', () => {
  const host = hostNetworkStateFor(profileOf({ disconnectedNics: [UNPLUGGED_NIC] }), '192.0.0.64');
  expect(rowPresenceModel(undefined, host)).toMatchObject({
    secondary: { kind: 'unplugged', alias: 'Ethernet 2' },
    allowMigrationPrompt: false,
  });
});

// With an unknown cabling the user is asked first, unless there is no adapter to speak of.
// `migrationAllowed` must be true exactly when the main action is 'migrate'.
test.each([
  ['direct', 'needs-ip', 'prepare-direct-port'],
  ['direct', 'ready', 'recheck-link'],
  ['lan', 'needs-ip', 'migrate'],
  [null, 'needs-ip', 'ask-topology'],
  [null, 'no-link', 'ask-topology'],
  [null, 'no-adapter', 'migrate'],
] as const)('cabled as %s with a port that is %s', (mode, state, primary) => {
  expect(terminalConnectionAction(mode, { state })).toEqual({ primary, migrationAllowed: primary === 'migrate' });
});

// The later of the two times counts, whichever source it comes from. A stored text that is no
// date, such as 'never', is treated like no connection.
test.each([
  [presenceOf(), null, 'ahora'],
  [presenceOf({ state: 'ABSENT', lastOnlineAt: READ_AT }), LATER, new Date(LATER)],
  [presenceOf({ state: 'ABSENT', lastOnlineAt: LATER }), READ_AT, new Date(LATER)],
  [undefined, 'never', 'nunca'],
])('the last connection, case %#', (presence, lastConnectedAt, expected) => {
  expect(lastConnectionOf(presence, lastConnectedAt)).toEqual(expected);
});
