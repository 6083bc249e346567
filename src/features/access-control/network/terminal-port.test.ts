/*
 * Checks how an address and an adapter are chosen for talking to a terminal. The first table runs
 * the two address pickers directly. The next two give invented network profiles to
 * `terminalPortState`: one where the outcome is settled at once, one where a person has to choose
 * and the choice is then passed back in. The last table covers the test for an address outside the
 * computer's subnets. Profiles come from shared samples, changed by spreading, so each case shows
 * only what differs.
 */
import { expect, test } from 'vitest';
import { BROKEN_NIC, GYM_NIC, profileOf, TERMINAL_NIC, UNPLUGGED_NIC } from '@/common/testing/network-profiles';
import { addressesOfSlash24 } from '@/common/text/ipv4';
import { isOutOfSubnet, terminalPortState } from '../public/terminal-port-state';
import { freeAddressCandidate, pickTempIpInSubnet } from './address-candidates';

const FACTORY = '192.0.0.64';

// The temporary picker counts down from 250 and the permanent one up from 10, both ends included.
// In the second case 250 is the terminal's own address, spaces trimmed, and 249 is taken, which
// leaves 248. With 201 to 250 taken the last try, 200, still succeeds; with 200 taken as well the
// answer is null. An octet with a leading zero makes the address invalid, which also gives null.
test.each([
  [pickTempIpInSubnet, FACTORY, [], '192.0.0.250'],
  [pickTempIpInSubnet, ' 192.168.0.250 ', ['192.168.0.249'], '192.168.0.248'],
  [pickTempIpInSubnet, FACTORY, addressesOfSlash24(FACTORY, 201, 250), '192.0.0.200'],
  [pickTempIpInSubnet, FACTORY, addressesOfSlash24(FACTORY, 200, 250), null],
  [pickTempIpInSubnet, '192.0.0.064', [], null],
  [freeAddressCandidate, FACTORY, ['192.0.0.10'], '192.0.0.11'],
  [freeAddressCandidate, '10.0.0.10', [], '10.0.0.11'],
])('address for this computer, case %#', (pick, terminalIp, taken, expected) => {
  expect(pick(terminalIp, taken)).toBe(expected);
});

/**
 * Differs from the first broken adapter only in its alias, so that nothing but the person's choice
 * can tell the two apart.
 */
const SECOND = { ...BROKEN_NIC, interfaceAlias: 'Ethernet 3' };
/**
 * Its former gateway marks it as the line to the internet, even though it has no valid address
 * now.
 */
const INTERNET_DOWN = { ...BROKEN_NIC, interfaceAlias: 'Ethernet', hadGateway: true };
/**
 * Present in a case below to show that a wireless adapter is not among the choices.
 */
const WIRELESS = { ...BROKEN_NIC, interfaceAlias: 'Wi-Fi', isWireless: true };

const crowd = addressesOfSlash24(FACTORY, 10, 60).map((ipAddress) => ({ ...GYM_NIC, ipAddress }));

test.each([
  ['a prepared adapter', { nics: [GYM_NIC, TERMINAL_NIC] }, { state: 'ready', nic: TERMINAL_NIC, mayBeWrong: false }],
  [
    'a prepared adapter beside one without an address',
    { nics: [GYM_NIC, TERMINAL_NIC], brokenNics: [SECOND] },
    { state: 'ready', nic: TERMINAL_NIC, mayBeWrong: true },
  ],
  ['the internet adapter on its subnet', { nics: [{ ...GYM_NIC, ipAddress: '192.0.0.9' }] }, { state: 'no-adapter' }],
  ['a virtual adapter on its subnet', { nics: [{ ...TERMINAL_NIC, isVirtual: true }] }, { state: 'no-adapter' }],
  [
    'an adapter without an address, before one without a cable',
    { brokenNics: [BROKEN_NIC], disconnectedNics: [UNPLUGGED_NIC] },
    {
      state: 'needs-ip',
      nic: BROKEN_NIC,
      choices: [],
      keepsInternet: true,
      hostIp: '192.0.0.10',
      subnetMask: '255.255.255.0',
    },
  ],
  ['no address left for it', { nics: crowd, brokenNics: [BROKEN_NIC] }, { state: 'no-adapter' }],
  [
    'no cable, before an adapter with a fixed address elsewhere',
    { nics: [{ ...TERMINAL_NIC, ipAddress: '10.0.0.9' }], disconnectedNics: [UNPLUGGED_NIC] },
    { state: 'no-link', disconnectedAlias: 'Ethernet 2' },
  ],
  ['no cable', { disconnectedNics: [UNPLUGGED_NIC] }, { state: 'no-link', disconnectedAlias: 'Ethernet 2' }],
  [
    "the internet's cable out",
    { disconnectedNics: [{ ...UNPLUGGED_NIC, ipAddress: '192.168.1.10', hadGateway: true }] },
    { state: 'no-adapter' },
  ],
])("the terminal's port with %s", (_, adapters, expected) => {
  expect(terminalPortState(profileOf(adapters), FACTORY)).toEqual(expected);
});

// Here no adapter may be picked silently, as the change could cut the internet or overwrite a
// fixed address. A single broken adapter is offered as a choice when no other is listed, whereas
// the table above takes it directly.
test.each([
  ['the adapter of the internet while its line is down', [GYM_NIC], [INTERNET_DOWN], ['Ethernet']],
  ['one of several', [GYM_NIC], [BROKEN_NIC, SECOND, WIRELESS], ['Ethernet 2', 'Ethernet 3']],
  ['the only one, while none is known to carry the internet', [], [BROKEN_NIC], ['Ethernet 2']],
  ['one with a fixed address elsewhere', [GYM_NIC, { ...TERMINAL_NIC, ipAddress: '10.0.0.9' }], [], ['Ethernet 2']],
])('the person is asked before this is taken: %s', (_, nics, brokenNics, choices) => {
  const profile = profileOf({ nics, brokenNics });
  const asked = terminalPortState(profile, FACTORY);
  // Only the aliases are compared, but the arrays must have equal length, so one choice too many
  // also fails.
  expect(asked).toMatchObject({ nic: null, choices: choices.map((interfaceAlias) => ({ interfaceAlias })) });
  const chosen = terminalPortState(profile, FACTORY, choices[0]);
  expect(chosen).toMatchObject({ nic: { interfaceAlias: choices[0] } });
});

// An unfinished address, an empty list of adapters and a missing profile all give false: no
// warning while there is nothing to compare.
test.each([
  [profileOf(), FACTORY, true],
  [profileOf(), '192.168.1.254', false],
  [profileOf(), '192.168', false],
  [profileOf({ nics: [] }), FACTORY, false],
  [null, FACTORY, false],
])('an address is outside only when that is known, case %#', (profile, address, expected) => {
  expect(isOutOfSubnet(profile, address)).toBe(expected);
});
