/*
 * Creates a partner credential in the built window, then looks for its secret everywhere it could
 * have stayed behind. Console output and page errors are gathered from before the credential
 * exists, and the window's own error reporting is started with a replaced `fetch` that keeps the
 * reports. Once the dialog is closed the page is searched, and once the desk is closed so are its
 * files, the backend's database and the logs.
 */
import { readdirSync, readFileSync, statSync } from 'node:fs';
import path from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { openGym } from './gym';

const assets = path.resolve(import.meta.dirname, '../dist/assets');
/**
 * Needs a finished build. The name varies between the prefix and `.js`, so it is matched by
 * pattern.
 */
const reportingClient = readdirSync(assets).find((name) => /^error-reporting-client.*\.js$/.test(name));

/**
 * The built window reports its errors to nobody. This starts its own client and keeps what would leave. It is a text
 * because the test runner rewrites imports.
 */
const START_REPORTING = `(async () => {
  const send = window.fetch;
  window.reports = [];
  window.fetch = async (address, options) => {
    if (!String(address).includes('reports.example')) return send(address, options);
    window.reports.push(options.body);
    return new Response();
  };
  const { iniciar } = await import('/assets/${reportingClient}');
  iniciar({ dsn: 'https://key@reports.example/1', entorno: 'test', version: '1' });
})()`;

/** The browser writes some of its texts with two bytes for each character. */
const filesWith = (folder: string, text: string) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .map((name) => path.join(folder, name))
    .filter((file) => statSync(file, { throwIfNoEntry: false })?.isFile())
    .filter((file) => {
      // Compares raw bytes, so binary files such as databases are searched too, first for the text
      // as UTF-8 and then as UTF-16.
      const bytes = readFileSync(file);
      return bytes.includes(text) || bytes.includes(text, 0, 'utf16le');
    });

test('the secret of a new credential shows once, and afterwards it is nowhere', async () => {
  const userData = temporaryFolder();
  const gym = await openGym({ as: 'direccion', userData });
  const { page, desk, store } = gym;
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const logged: string[] = [];
  // Both listeners are attached before the secret exists, so nothing logged while it is on the
  // screen is missed.
  page.on('console', (message) => logged.push(message.text()));
  page.on('pageerror', (error) => logged.push(String(error)));
  await page.evaluate(START_REPORTING);

  await gym.goTo('#/admin/integrations');
  await button('Crear primera credencial').click();
  await page.getByLabel('Nombre del partner').fill('Tablero');
  await gym.press('Enter');
  await gym.see('Credencial creada');
  await button('Mostrar').click();
  const secret = (await page.getByLabel('Client Secret (uso único)').textContent())!;
  expect(secret).toMatch(/^cs_.{30,}/);
  // A crash while the secret is on the screen.
  await page.evaluate(() => void Promise.reject(new Error('Broken')));
  const reports = () => page.evaluate<string>('reports.join()');
  // Proves that reporting works. Without this wait an empty list of reports would pass the check
  // for the secret as well.
  await expect.poll(reports).toContain('unhandledrejection');
  const reported = await reports();

  await button('Copiar bundle (JSON)').click();
  await gym.see('Bundle de integración copiado');
  await button('Cerrar').click();
  await page.getByText('Credencial creada').waitFor({ state: 'detached' });
  await gym.see('Tablero');
  expect(await page.content()).not.toContain(secret);

  // The user data is read only after the desk has closed, so what it writes while closing is
  // searched too.
  await desk.close();
  const files = filesWith(userData, secret);
  const backend = store.sql.serialize().includes(secret);
  // Only the texts that contain the secret are kept, so a failure shows where it was found.
  expect({ files, backend, log: [...logged, desk.log(), reported].filter((text) => text.includes(secret)) }).toEqual({
    files: [],
    backend: false,
    log: [],
  });
});
