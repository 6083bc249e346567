/*
 * Checks how an address of the interface becomes a file in its folder, and what is then served for
 * it.
 */
import { writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { INTERFACE_ORIGIN } from '../port';
import { fileOfAddress, serveInterfaceFile } from './interface-files';

const folder = path.resolve('/srv/dist');

// Encoded dots and slashes count as decoded, so a path that climbs out of the folder gives null,
// as do a NUL byte and a broken escape. `..hidden` merely starts with dots and stays inside.
test.each([
  ['/', 'index.html'],
  ['/index.html?v=2#/members', 'index.html'],
  ['/assets/caf%C3%A9.js', 'assets/café.js'],
  ['/..hidden/a.png', '..hidden/a.png'],
  ['/%2e%2e%2f%2e%2e%2fetc/passwd', null],
  ['/assets/..%2f..%2fdist-main/main.js', null],
  ['/a%00.png', null],
  ['/%zz', null],
])('%s is the file %s', (address, file) => {
  expect(fileOfAddress(folder, INTERFACE_ORIGIN + address)).toBe(file && path.join(folder, file));
});

test('writes the constants into pages only, and gives the window its icon', async () => {
  const site = temporaryFolder();
  // The attribute shows that the opening head tag needn't be a bare one; the same tag inside the
  // script's string must stay untouched.
  writeFileSync(path.join(site, 'index.html'), '<html><head lang="es"><title>x</title></head></html>');
  writeFileSync(path.join(site, 'app.js'), 'const html = "<head>"');
  writeFileSync(path.join(site, 'desk.png'), 'icon');
  const serve = (name: string) =>
    serveInterfaceFile(site, `${INTERFACE_ORIGIN}/${name}`, {
      icon: path.join(site, 'desk.png'),
      pageConstants: { 'nubo-api': 'https://api.example/?a="b"&c=$&' },
    });

  // In a replacement string of `String.replace`, `$&` would stand for the matched text; here it
  // must come out as written, with its `&` escaped.
  expect((await serve('index.html')).body.toString()).toBe(
    '<html><head lang="es"><meta name="nubo-api" content="https://api.example/?a=&quot;b&quot;&amp;c=$&amp;" /><title>x</title></head></html>',
  );
  expect((await serve('app.js')).body.toString()).toBe('const html = "<head>"');
  expect((await serve('favicon.ico')).body.toString()).toBe('icon');
  expect((await serve('missing.js')).status).toBe(404);
});
