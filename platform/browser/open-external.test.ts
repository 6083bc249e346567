import { expect, test } from 'vitest';
import { openCommand } from './open-external';

test('no address becomes an option or a command of its own', () => {
  const address = 'https://example.org/a b?x="&calc.exe&"';
  expect(openCommand(address, 'win32')).toEqual({
    file: 'rundll32.exe',
    args: ['url.dll,FileProtocolHandler', 'https://example.org/a%20b?x=%22&calc.exe&%22'],
  });
  expect(openCommand('mailto:caja@example.org', 'linux')).toEqual({
    file: 'xdg-open',
    args: ['mailto:caja@example.org'],
  });
  expect(() => openCommand('--help', 'linux')).toThrow('Invalid URL');
});
