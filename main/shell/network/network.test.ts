/*
 * Pins down the IPv4 arithmetic, the rule for when a terminal's move needs an acknowledgement, and
 * the recognition of a native part that didn't load. The functions are called directly with fixed
 * inputs, so no network or device takes part.
 */
import { expect, test } from 'vitest';
import {
  broadcastAddressOf,
  inSameSubnet,
  intToIpv4,
  ipv4ToInt,
  isPrivateIpv4,
  isUsableMask,
  isValidIpv4,
  maskToPrefix,
  networkAddressOf,
  prefixToMask,
} from '@/common/text/ipv4';
import { requiresLanAcknowledgement } from './connection-mode';
import { isNativeExtensionLoadFailure } from './native-extension-failure';

test('only plain dotted quads are addresses', () => {
  const valid = ['192.168.1.10', ' 192.168.1.10 ', '0.0.0.0', '255.255.255.255'];
  const invalid = [
    '192.168.01.10',
    '192.168.1',
    '192.168.1.10.5',
    '256.1.1.1',
    '192.168.1.-1',
    '1.2.3.',
    '1. 2.3.4',
    7,
  ];
  // The filter keeps the order, so one address wrongly let in or left out breaks the equality.
  // Spaces around an address pass, a space or a leading zero inside it doesn't, and the number 7
  // is refused without an exception.
  expect([...valid, ...invalid].filter(isValidIpv4)).toEqual(valid);
});

test.each([
  { mask: '255.255.255.0', prefix: 24, usable: true },
  { mask: '255.255.255.252', prefix: 30, usable: true },
  { mask: '128.0.0.0', prefix: 1, usable: true },
  { mask: '255.255.255.255', prefix: 32, usable: false },
  { mask: '0.0.0.0', prefix: 0, usable: false },
])('$mask is /$prefix', ({ mask, prefix, usable }) => {
  expect(maskToPrefix(mask)).toBe(prefix);
  expect(prefixToMask(prefix)).toBe(mask);
  // /32 and /0 convert both ways and still aren't usable: conversion and usability are separate
  // questions.
  expect(isUsableMask(mask)).toBe(usable);
});

test('a mask with a gap has no prefix, and a prefix out of range no mask', () => {
  expect(maskToPrefix('255.0.255.0')).toBeNull();
  for (const prefix of [33, -1, 24.5]) expect(() => prefixToMask(prefix)).toThrow(`Prefijo inválido: ${prefix}`);
});

test('networks above 128.0.0.0 are reckoned without a sign', () => {
  expect(intToIpv4(ipv4ToInt('255.1.2.3'))).toBe('255.1.2.3');
  // The mask leaves two host bits, so blocks hold four addresses: 10 & 252 is 8, and the block
  // runs from 8 to 11.
  expect(networkAddressOf('192.168.1.10', '255.255.255.252')).toBe('192.168.1.8');
  expect(broadcastAddressOf('192.168.1.10', '255.255.255.252')).toBe('192.168.1.11');
  expect(inSameSubnet('192.168.1.10', '192.168.1.200', '255.255.255.0')).toBe(true);
  // A last octet of 128 halves the range: 10 lies in 0–127 and 200 in 128–255.
  expect(inSameSubnet('192.168.1.10', '192.168.1.200', '255.255.255.128')).toBe(false);
  // Even an address compared with itself is refused when the mask has a gap.
  expect(inSameSubnet('192.168.1.10', '192.168.1.10', '255.0.255.0')).toBe(false);
  expect(() => networkAddressOf('x', '255.0.0.0')).toThrow('IPv4 inválida: x');
});

test('private networks end where they end', () => {
  const addresses = [
    '10.9.9.9',
    '172.15.0.1',
    '172.16.0.1',
    '172.31.255.254',
    '172.32.0.1',
    '192.168.0.1',
    '192.169.0.1',
  ];
  expect(addresses.filter(isPrivateIpv4)).toEqual(['10.9.9.9', '172.16.0.1', '172.31.255.254', '192.168.0.1']);
});

test('only a directly cabled terminal needs the operator’s word before it moves', () => {
  const asks = (deviceMode: unknown, acknowledged?: unknown) =>
    requiresLanAcknowledgement({ deviceMode, acknowledged });
  expect([asks('direct'), asks('direct', 'direct'), asks('direct', 'lan'), asks('lan'), asks(null)]).toEqual([
    true,
    true,
    false,
    false,
    false,
  ]);
});

// The word boundaries keep "reloadExtensions" out, and a bare string doesn't count because the
// function looks at objects alone.
test.each([
  [{ message: 'failed', stack: 'Error\n    at Database.loadExtension (x.js:1:1)' }, true],
  [new Error('No se puede encontrar el modulo especificado.'), true],
  [new Error('The specified module could not be found.'), true],
  [new Error('reloadExtensions failed'), false],
  ['loadExtension', false],
  [null, false],
])('native part missing: %o → %s', (failure, expected) => {
  expect(isNativeExtensionLoadFailure(failure)).toBe(expected);
});
