/*
 * Checks which addresses count as local, and how the choices change the browser's command line.
 */
import { expect, test } from 'vitest';
import { browserSwitches, isLocalAddress, type SwitchChoices } from './switches';

test.each([
  ['http://127.0.0.1:4000', true],
  ['http://localhost:4000', true],
  ['http://[::1]:4000', true],
  ['http://[fe80::1]:4000', true],
  ['https://[2001:db8::1]', false],
  ['http://192.168.1.20', true],
  ['http://172.20.0.3', true],
  ['http://172.32.0.3', false],
  ['http://gimnasio.local', true],
  ['https://api.example.com', false],
  ['https://10.example.com', false],
  ['https://fc-barcelona.example', false],
])('%s lies in the local network: %s', (address, isLocal) => {
  expect(isLocalAddress(address)).toBe(isLocal);
});

const choices: SwitchChoices = {
  profile: '/home/caja/.config/Nubo Desk/window',
  look: { width: 1940, height: 1000, title: 'Nubo Desk', backgroundColor: '#f3f4f7' },
  language: 'es-MX',
  dataOrigins: ['https://api.example.com'],
  isRoot: false,
  openForTests: false,
};

test('opens no port and keeps the sandbox, except for tests and for root', () => {
  const usual = browserSwitches(choices).join('\n');
  expect(usual).toContain('--remote-debugging-pipe');
  // LocalNetworkAccessChecks is absent because the only data origin here is a remote one.
  expect(usual).not.toMatch(/--remote-debugging-port|--no-sandbox|--enable-automation|LocalNetworkAccessChecks/);
  expect(browserSwitches({ ...choices, openForTests: true })).toContain('--remote-debugging-port=0');
  expect(browserSwitches({ ...choices, isRoot: true })).toContain('--no-sandbox');
  // The feature's name sits inside the single --disable-features entry, so the list is joined and
  // searched as text; the switches above are entries of their own.
  expect(browserSwitches({ ...choices, dataOrigins: ['http://127.0.0.1:4000'] }).join()).toContain(
    'LocalNetworkAccessChecks',
  );
});
