/*
 * Checks how a desk copes with HTTPS: files in storage have to load under their public name, in
 * the window as well as for the printer, and a certificate outside its dates has to be told from a
 * dead address. Each test starts its server, then a desk whose environment points there, and runs
 * code inside the page. The second test also has to prepare the browser's profile before the desk
 * starts, so that the date is what the certificate fails on.
 */
import { createHash, X509Certificate } from 'node:crypto';
import { mkdirSync, readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import Database from 'better-sqlite3';
import { expect, onTestFinished, test } from 'vitest';
import { DEMO_PRINTER } from '../main/services/printing/print-outlet';
import { temporaryFolder } from '../main/shell/files/testing/temporary-folder';
import { startDemoGym } from '../scripts/demo-gym.mjs';
import { DEMO_PASSWORD } from '../service/demo/essentials';
import { startService } from '../service/start';
import { expiredCertificate, testRoot } from '../service/testing/expired-certificate';
import { startDesk } from './desk';

/** "GS v 0" for an image as wide as the paper. */
const WIDE_IMAGE = Buffer.from([0x1d, 0x76, 0x30, 0x00, 48, 0]);

test("the gym's storage is reached under its https name: by the window, and by the printer for the ticket's logo", async () => {
  const folder = temporaryFolder();
  const gym = await startDemoGym({ folder, members: 0 });
  // Registered right after the start, so the gym also stops when a later expectation fails.
  onTestFinished(gym.stop);
  const api = gym.env.VITE_API_URL;
  // Returns the body whatever the status is, so a refused request shows up as missing fields where
  // the answer is used.
  const post = async (route: string, body: object, headers: Record<string, string> = {}) =>
    (
      await fetch(api + route, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json', ...headers },
        body: JSON.stringify(body),
      })
    ).json() as Promise<any>;
  const { accessToken } = await post('/auth/login', { email: 'caja@animo.example', password: DEMO_PASSWORD });
  const headers = { Authorization: `Bearer ${accessToken}`, 'Idempotency-Key': 'logo', 'X-Client-Version': '1' };
  const { url } = await post('/storage/presigned-download-url', { r2Key: 'gym-logo/animo.png' }, headers);
  expect(new URL(url).origin).toBe('https://archivos.animo.example');

  const { page } = await startDesk({ env: gym.env });
  // The wrapper lets the code use `await` and `return`. Values are put into it with
  // `JSON.stringify`, which turns them into valid literals with their quotes escaped.
  const inPage = (code: string) => page.evaluate(`(async () => { ${code} })()`);
  // `decode` rejects if the image can't be loaded, so the width is that of a picture that has
  // really arrived.
  expect(
    await inPage(`const image = new Image(); image.src = ${JSON.stringify(url)}; await image.decode();
      return image.naturalWidth;`),
  ).toBe(384);
  // A key of its own keeps this request from passing for a repetition of the one before. The
  // announced length of 3 is that of the body `abc` sent below.
  const upload = await post('/members/photo-upload-url', { contentLength: 3 }, { ...headers, 'Idempotency-Key': 'x' });
  const request = { method: 'PUT', body: 'abc', headers: { 'Content-Type': 'image/jpeg' } };
  expect(
    await inPage(`return (await fetch(${JSON.stringify(upload.uploadUrl)}, ${JSON.stringify(request)})).status;`),
  ).toBe(200);

  const printerConfig = { printerName: null, autoPrintTicket: false, ticketLogoUrl: url, ticketFooterMessage: null };
  const ticket = { printerName: DEMO_PRINTER, branchInfo: { name: 'Ánimo Centro' }, printerConfig };
  expect(await inPage(`return window.api.printer.testPrint(${JSON.stringify(ticket)});`)).toMatchObject({
    success: true,
  });
  // The demo printer leaves its tickets as files here. This test prints one, so the first entry is
  // that ticket.
  const tickets = path.join(folder, 'tickets');
  const [file] = readdirSync(tickets);
  // A successful print alone wouldn't show that the logo was fetched; its image command among the
  // ticket's bytes does.
  expect(readFileSync(path.join(tickets, file!)).includes(WIDE_IMAGE)).toBe(true);
});

/** Makes the browser of a new profile trust the tests' root, in the file where it keeps what its user trusts. */
function trustTestRoot(userData: string): void {
  const profile = path.join(userData, 'window', 'Default');
  mkdirSync(profile, { recursive: true });
  // The database doesn't exist in a new profile. Opening it creates the file, and the tables have
  // to be made by hand before the browser first reads them.
  const trusted = new Database(path.join(profile, 'ServerCertificate'));
  trusted.exec(`CREATE TABLE meta(key LONGVARCHAR NOT NULL UNIQUE PRIMARY KEY, value LONGVARCHAR);
    INSERT INTO meta VALUES ('version', '1'), ('last_compatible_version', '1');
    CREATE TABLE certificates(sha256hash_hex TEXT PRIMARY KEY, der_cert BLOB NOT NULL, trust_settings BLOB NOT NULL)`);
  const { raw } = new X509Certificate(testRoot);
  const asRoot = Buffer.from([0x0a, 2, 8, 3]);
  // The row's key is the SHA-256 of the certificate's DER bytes in hex, computed from the same
  // `raw` that is stored beside it.
  const name = createHash('sha256').update(raw).digest('hex');
  trusted.prepare('INSERT INTO certificates VALUES (?, ?, ?)').run(name, raw, asRoot);
  trusted.close();
}

test("a server whose certificate isn't valid on this computer's date is told from one that can't be reached", async () => {
  const service = await startService({ certificate: expiredCertificate });
  onTestFinished(() => service.close());
  const userData = temporaryFolder();
  // Has to come before `startDesk`, as the browser finds this file when it starts.
  trustTestRoot(userData);
  // Only the API goes through the expired certificate; the sync address stays plain.
  const { page } = await startDesk({
    userData,
    env: { VITE_API_URL: `${service.secureAddress}/api/v1`, VITE_POWERSYNC_URL: service.address },
  });
  const diagnose = (address: string | null) =>
    page.evaluate(`window.api.system.diagnosticarHttps({ url: '${address}/api/v1/health/ping' })`);
  expect(await diagnose(service.secureAddress)).toEqual({ success: true, data: { certificadoFueraDeFecha: true } });
  // Nothing is expected to answer on this port. The diagnosis itself still succeeds, but must not
  // blame the date.
  expect(await diagnose('https://127.0.0.1:9')).toEqual({ success: true, data: { certificadoFueraDeFecha: false } });
  // Nobody can sign in, and the sign-in screen tells why.
  await page.getByText('La fecha de esta computadora está mal').waitFor();
  expect(await page.getByRole('button', { name: 'Iniciar Sesión' }).isVisible()).toBe(true);
});
