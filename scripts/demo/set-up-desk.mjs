// Imports the program's TypeScript: load it with `importSource`.
import { mkdirSync } from 'node:fs';
import { systemClock } from '@main/services/access/clock';
import { createNowPlayingConfigStore } from '@main/services/now-playing/now-playing-config-store';
import { DEMO_PRINTER } from '@main/services/printing/print-outlet';
import { createPasswordCipher } from '@main/services/terminals/password-cipher';
import { createTerminalRegistry } from '@main/services/terminals/terminal-registry';
import { createOnboardingStore } from '@main/shell/onboarding/onboarding-store';
import { createWorkstationConfigStore } from '@main/shell/workstation/workstation-config-store';
import { DEMO_PLAYER } from '../../service/devices/simulated-player';

/** The wizard's station step starts from the stored settings. @param {string} userDataPath */
export async function selectDemoPrinter(userDataPath) {
  mkdirSync(userDataPath, { recursive: true, mode: 0o700 });
  await createWorkstationConfigStore({ userDataPath }).updateConfig({ printerName: DEMO_PRINTER });
}

/** The demo's computer has its printer and its terminals, so it opens on the sign-in. @param {string} userDataPath */
export async function finishWizard(userDataPath) {
  await createOnboardingStore({ userDataPath }).complete();
}

/** For a desk that has none yet. @param {string} userDataPath @param {import('../demo-gym.mjs').DemoGym} gym */
export async function registerDemoTerminals(userDataPath, { env, terminals }) {
  const app = { userDataPath, resourcesPath: '', isPackaged: false };
  const registry = createTerminalRegistry({ app, clock: systemClock });
  const cipher = createPasswordCipher(
    { env: { ...env, ...process.env } },
    { getSecrets: () => Promise.reject(new Error("The demo's key comes from ENCRYPTION_SECRET.")) },
  );
  for (const { password, ...terminal } of terminals)
    await registry.insert({
      ...terminal,
      connectionMode: 'lan',
      password: await cipher.encryptTerminalPassword(password),
    });
}

/** Members see what this computer's player plays. @param {string} userDataPath */
export async function chooseDemoPlayer(userDataPath) {
  await createNowPlayingConfigStore({ userDataPath }).update({ enabled: true, sourceAppId: DEMO_PLAYER });
}
