import { execFile } from 'node:child_process';
import { once } from 'node:events';
import { writeFileSync } from 'node:fs';
import { createServer } from 'node:https';
import path from 'node:path';
import { promisify } from 'node:util';
import { expect, onTestFinished, test } from 'vitest';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { nodeOptions } from './desk-command.mjs';

/** For 127.0.0.1, signed by itself. */
const cert = `-----BEGIN CERTIFICATE-----
MIIBWzCCAQKgAwIBAgIBATAKBggqhkjOPQQDAjAUMRIwEAYDVQQDDAkxMjcuMC4w
LjEwIBcNMjAwMTAxMDAwMDAwWhgPMjEyMDAxMDEwMDAwMDBaMBQxEjAQBgNVBAMM
CTEyNy4wLjAuMTBZMBMGByqGSM49AgEGCCqGSM49AwEHA0IABER9LWS6yzMSMCJg
y0Pt/g768/d3eCqnSrWmWcIwobY+WQS0usII/prQBIQaGY2/zn4KebF56S5+zpmJ
0Hl4xVCjQzBBMA8GA1UdEQQIMAaHBH8AAAEwDwYDVR0TAQH/BAUwAwEB/zAdBgNV
HQ4EFgQU+9UIVbGnRlANoDMiz0n8ILWatxUwCgYIKoZIzj0EAwIDRwAwRAIgGPJy
99GlojUysgEj3PxrOQbS/dnxODxswC8bh9qzlYECIFfMr/nsp15fF+rDRUExK/3G
tMCh1dgO1nObFhCobAb5
-----END CERTIFICATE-----`;
const key = `-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgtHPVMfD1YK4zx6oN
tkDLRxZngYZyhptfb7XjyOl30aShRANCAAREfS1kusszEjAiYMtD7f4O+vP3d3gq
p0q1plnCMKG2PlkEtLrCCP6a0ASEGhmNv85+Cnmxeekufs6ZidB5eMVQ
-----END PRIVATE KEY-----`;

// An antivirus that reads https signs every page itself, with a root that it has added to the computer's.
test.skipIf(process.platform === 'win32')("the main process trusts the computer's own roots", async () => {
  const server = createServer({ cert, key }, (_request, response) => response.end('answered'));
  onTestFinished(() => void server.close());
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = /** @type {import('node:net').AddressInfo} */ (server.address());
  const roots = path.join(temporaryFolder(), 'roots.pem');
  writeFileSync(roots, cert);
  const script = `fetch('https://127.0.0.1:${port}').then((answer) => answer.text()).then(console.log)`;
  const { stdout } = await promisify(execFile)(process.execPath, [...nodeOptions, '-e', script], {
    env: { ...process.env, SSL_CERT_FILE: roots },
  });
  expect(stdout).toBe('answered\n');
});
