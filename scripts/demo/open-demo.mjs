// The demo that a person works with: its folder, its gym, the socket for verbs, and desks that belong to it.
import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import path from 'node:path';
import { startDemoGym } from '../demo-gym.mjs';
import { deskArguments } from '../desk-command.mjs';
import { endProgram } from '../end-program.mjs';
import { listenForVerbs } from './control.mjs';
import { prepareDemoFolder } from './folder.mjs';
import { loadDeskSetup } from './load-desk-setup.mjs';

const root = path.resolve(import.meta.dirname, '../..');

/** A failure whose message is all that the user needs. */
export class DemoError extends Error {}

/**
 * @typedef {object} RunningDesk
 * @property {Promise<number>} ended its exit code
 * @property {() => Promise<void>} stop
 */

/**
 * @typedef {object} Demo
 * @property {string} userData the desk's folder
 * @property {string} introduction what to tell the user
 * @property {(options?: { args?: string[], env?: Record<string, string>, silent?: boolean }) => RunningDesk} startDesk
 * @property {() => Promise<void>} close stops the desk and the gym
 */

/** @param {string[]} args @param {NodeJS.ProcessEnv} env @param {boolean} silent */
function spawnDesk(args, env, silent) {
  const output = silent ? 'ignore' : 'inherit';
  const child = spawn(process.execPath, args, { cwd: root, stdio: ['ignore', output, output, 'ipc'], env });
  /** @type {Promise<number>} */
  const ended = new Promise((resolve) => child.once('exit', (code) => resolve(code ?? 1)));
  return {
    ended,
    /** A desk that has just ended needs no message. @param {object} message */
    tell: (message) => void child.send(message, () => {}),
    stop: () => endProgram(child, ended),
  };
}

/** Desks on one folder, one at a time. @param {string} userData @param {Record<string, string>} gymEnv */
function desksOn(userData, gymEnv) {
  /** @type {ReturnType<typeof spawnDesk> | undefined} */
  let desk;
  const simulation = {};
  return {
    /** @type {Demo['startDesk']} */
    startDesk({ args = deskArguments, env = {}, silent = false } = {}) {
      // The folder keeps these files apart from those of an installed desk.
      desk = spawnDesk(args, { KORVANE_USERDATA_DIR: userData, ...gymEnv, ...process.env, ...env }, silent);
      desk.tell(simulation);
      return desk;
    },
    /** Also holds for the desks that are started later. @param {object} change */
    simulate(change) {
      Object.assign(simulation, change);
      desk?.tell(change);
    },
    stop: async () => desk?.stop(),
  };
}

/** @param {import('../demo-gym.mjs').DemoGym} gym */
const describeAccounts = ({ accounts, password, terminals }) =>
  [
    `Accounts of the demo, all with the password ${password}:`,
    ...accounts.map(({ email, role, branch }) => `  ${email.padEnd(27)}${role.padEnd(14)}${branch}`),
    `The terminals' user is ${terminals[0]?.username}, with the password ${terminals[0]?.password}.`,
    'In another terminal, "npm run demo" lists the verbs that act on the running demo.',
  ].join('\n');

/** @param {string} userData @param {import('../demo-gym.mjs').DemoGym} gym */
async function setUpNewDesk(userData, gym) {
  const lacks = (/** @type {string} */ name) => !existsSync(path.join(userData, name));
  // A new day's desk already has the printer of the day before, but none of the new gym's terminals.
  if (!lacks('access-control-devices.json')) return;
  const { chooseDemoPlayer, finishWizard, registerDemoTerminals, selectDemoPrinter } = await loadDeskSetup();
  if (lacks('workstation.json')) await selectDemoPrinter(userData);
  await chooseDemoPlayer(userData);
  if (lacks('onboarding.json')) await finishWizard(userData);
  // The last: their file tells that the desk is set up.
  await registerDemoTerminals(userData, gym);
}

/** @param {string} home @param {{ members: number, fresh?: boolean, keep?: boolean }} options @returns {Promise<Demo>} */
export async function openDemo(home, { members, ...options }) {
  /** @type {import('../demo-gym.mjs').DemoGym | undefined} */
  let gym;
  // Before the folder is touched: listening is also the lock against a second demo.
  const control = await listenForVerbs(
    home,
    async (words) => gym?.runVerb(words) ?? { ok: false, message: 'The demo is still starting.' },
  );
  if (!control) throw new DemoError('A demo is already running from this folder. Close it first.');
  try {
    // Gyms of different sizes are different gyms, and each has its own desk.
    const folder = path.join(home, String(members));
    const userData = path.join(folder, 'desk');
    const notice = prepareDemoFolder(folder, options);
    if (!existsSync(path.join(folder, 'gym/gym.db'))) console.log('Generating the demo gym…');
    gym = await startDemoGym({
      folder: path.join(folder, 'gym'),
      members,
      onDeskChange: (change) => desks.simulate(change),
    });
    const desks = desksOn(userData, gym.env);
    await setUpNewDesk(userData, gym);
    return {
      userData,
      introduction: [notice, describeAccounts(gym)].filter(Boolean).join('\n\n'),
      startDesk: desks.startDesk,
      async close() {
        await desks.stop();
        await gym?.stop();
        control.close();
      },
    };
  } catch (error) {
    control.close();
    throw error;
  }
}

/** No demo gym: the desk uses the service that the environment names. @param {string} home @returns {Demo} */
export function openWithoutGym(home) {
  const userData = path.join(home, 'own-service');
  const { startDesk, stop } = desksOn(userData, {});
  return {
    userData,
    introduction: 'Using the service of VITE_API_URL or the .env file, not the demo gym.',
    startDesk,
    close: stop,
  };
}
