/*
 * Checks the elevated network repairs from the quoting of one argument up to the repair at start.
 * The first tests call the pure functions directly, and two more read the real PowerShell script
 * to compare it with the constants of the desk. The rest run the service on a simulated computer,
 * whose `programsRun`, `prompts` and adapters show what got through. Only the test of PowerShell's
 * endings replaces `host.run` with a fixed answer. Markers are written either through the service
 * or straight to its file, where the text has to be broken.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { describe, expect, test, vi } from 'vitest';
import type { RunResult } from '../../../platform/host/host';
import { GYM_ADAPTER, SPARE_ADAPTER } from '../../../service/devices/adapters';
import { createNetworkContext } from '../../../service/testing/network-context';
import { EVENT_SERVER_PORT } from '../door/terminal-event';
import { SADP_PORT } from '../terminal-network/sadp';
import { buildArgs, parseResult, type ElevationParams } from './elevated-actions';
import { quotePowerShellArg } from './elevation-command.util';
import { createElevationService, tempIpRecovery } from './elevation.service';

/**
 * The service is built on the changed context, so its script arguments and its marker file both
 * use the awkward folder name.
 */
async function openComputer() {
  const test = await createNetworkContext();
  // A blank, an apostrophe and an accented letter in one folder name, so each run through this
  // computer also tests the quoting of the result file's path.
  const userDataPath = path.join(test.context.app.userDataPath, "Recepción O'Higgins");
  const context = { ...test.context, app: { ...test.context.app, userDataPath } };
  return { ...test, context, folder: path.join(userDataPath, 'elevation'), elevation: createElevationService(context) };
}

// An argument with a blank gets double quotes around it from `[char]34`; one without stays a bare
// literal. Inside the literal each single quote is doubled, the typographic one too.
test.each([
  ['plain', "'plain'"],
  ['Ethernet 2', "([char]34 + 'Ethernet 2' + [char]34)"],
  ["a';calc;'$x", "'a'';calc;''$x'"],
  ['O’Higgins', "'O’’Higgins'"],
])('%s becomes one PowerShell literal', (argument, literal) => {
  expect(quotePowerShellArg(argument)).toBe(literal);
});

test('only the parameters of the action reach the script', () => {
  // Holds a value for each parameter, even a mode that `validate` would refuse, because
  // `buildArgs` picks by the action's list and checks nothing.
  const params = { mode: 'x', mask: '255.0.0.0', ip: '10.0.0.2', interfaceAlias: 'Wi-Fi' };
  expect(buildArgs('s.ps1', 'repair-firewall', 'r.json', params).join(' ')).toBe(
    '-NoProfile -ExecutionPolicy Bypass -File s.ps1 repair-firewall -ResultFile r.json',
  );
  // The first eight entries are the four PowerShell options, the script, the action, `-ResultFile`
  // and its path. What follows is the action's own part, without the mask and the mode.
  expect(buildArgs('s.ps1', 'remove-temp-ip', 'r.json', { ...params, restoreDhcp: true }).slice(8)).toEqual([
    '-InterfaceAlias',
    'Wi-Fi',
    '-Ip',
    '10.0.0.2',
    '-RestoreDhcp',
  ]);
});

test('a result keeps only the addresses that can be put back', () => {
  // Only the first and the last entry survive: the prefix must be from 1 to 32, so 0 and 33 fall
  // out, as do the address of three parts and the null.
  const removed = [
    { ip: '10.0.0.2', prefixLength: 8 },
    { ip: '10.0.0.3', prefixLength: 0 },
    { ip: '10.0.0.4', prefixLength: 33 },
    { ip: '10.0.0', prefixLength: 24 },
    null,
    { ip: '10.0.0.5', prefixLength: 32 },
  ];
  // `toStrictEqual` would also notice a `linkStatus` key holding undefined, so this proves that
  // the empty text leaves no key behind. `ok: 1` has to come out as a real boolean.
  expect(parseResult('restore-dhcp', JSON.stringify({ ok: 1, removed, linkStatus: '' }))).toStrictEqual({
    ok: true,
    action: 'restore-dhcp',
    message: '',
    wasDhcp: false,
    removed: [removed[0], removed[5]],
  });
});

const SCRIPT = path.resolve(import.meta.dirname, '../../../resources/scripts/elevated-actions.ps1');

test('the script starts with a byte-order mark, without which Windows misreads its Spanish texts', () => {
  // Read as raw bytes, since the mark is a matter of bytes and not of the decoded text.
  expect([...readFileSync(SCRIPT).subarray(0, 3)]).toEqual([0xef, 0xbb, 0xbf]);
});

test('the firewall repair allows the ports on which the desk hears terminals', () => {
  // The pattern follows the way the script writes its rules, so changing their layout or order
  // there fails this test even when the ports are right.
  const ports = [...readFileSync(SCRIPT, 'utf8').matchAll(/Protocol = '(\w+)'; LocalPort = (\d+)/g)];
  expect(ports.map(([, protocol, port]) => `${protocol} ${port}`)).toEqual([
    'UDP 67',
    `TCP ${EVENT_SERVER_PORT}`,
    `UDP ${SADP_PORT}`,
  ]);
});

describe('run', () => {
  // `toThrow` with a text looks for it inside the message. That is why the row with the line break
  // can leave it out, and the long or quoted aliases needn't be repeated.
  test.each<[string, ElevationParams, string]>([
    ['format-disk', {}, 'Acción elevada no permitida: format-disk'],
    ['constructor', {}, 'Acción elevada no permitida: constructor'],
    ['add-temp-ip', { ip: '10.0.0.2' }, 'Parámetro requerido: interfaceAlias'],
    ['add-temp-ip', { interfaceAlias: 'Wi-Fi', ip: '10.0.0.2\n' }, "Valor IPv4 inválido en 'ip': 10.0.0.2"],
    ['set-static-ip', { interfaceAlias: 'Wi-Fi', ip: '10.0.0.2', mask: '24' }, "Valor IPv4 inválido en 'mask': 24"],
    ['restart-nic', { interfaceAlias: 'Conexión' }, 'Alias de interfaz inválido: Conexión'],
    ['restart-nic', { interfaceAlias: 'a" -Command "calc' }, 'Alias de interfaz inválido'],
    ['restart-nic', { interfaceAlias: 'a'.repeat(65) }, 'Alias de interfaz inválido'],
    ['set-nic-power', { interfaceAlias: 'Wi-Fi', mode: 'off' }, 'Modo inválido: off'],
  ])('%s with %j is refused before any prompt', async (action, params, message) => {
    const { elevation, network } = await openComputer();
    // A refusal is a rejection, unlike a failure after the check, which `run` turns into a result.
    await expect(elevation.run(action, params)).rejects.toThrow(message);
    expect(network.programsRun).toEqual([]);
  });

  test('blanks and quotes in the alias and the folder arrive whole, and the result file is removed', async () => {
    const { elevation, network, folder, audit } = await openComputer();
    // `restart-nic` needs an adapter with something plugged in, so that the link can be reported
    // as up again.
    await network.addTerminal({ pluggedInto: SPARE_ADAPTER });
    expect(await elevation.run('restart-nic', { interfaceAlias: SPARE_ADAPTER })).toMatchObject({
      ok: true,
      linkStatus: 'Up',
    });
    // The service removes the result file in its `finally`, after having read it; the folder
    // itself stays.
    expect(readdirSync(folder)).toEqual([]);
    expect(audit.map(({ action }) => action)).toEqual(['ELEVATION_RUN_START', 'ELEVATION_RUN_RESULT']);
  });

  // The third column tells the ways out apart. A thrown error goes through the `catch`, which sets
  // `cancelled` to true or false; a PowerShell that merely left no result file returns earlier,
  // without the key.
  test.each<[Partial<RunResult>, string, boolean | undefined]>([
    [{ stderr: 'The operation was CANCELED by the user.' }, 'Elevación cancelada por el usuario', true],
    [{ stderr: 'Fehler 1223' }, 'Elevación cancelada por el usuario', true],
    [{ error: 'spawn powershell.exe ENOENT' }, 'spawn powershell.exe ENOENT', false],
    [{ code: 3, stderr: 'Something else' }, 'Acción elevada terminó sin resultado (exit 3)', undefined],
    [{}, 'Acción elevada terminó sin resultado (exit -1)', undefined],
  ])('a PowerShell that ends with %j is an answer', async (ending, message, cancelled) => {
    const { context } = await openComputer();
    // `code` is null unless the row gives one, which is how the empty row arrives at 'exit -1'.
    const run = async () => ({ code: null, stdout: '', stderr: '', timedOut: false, ...ending });
    const elevation = createElevationService({ ...context, host: { ...context.host, run } });
    const result = await elevation.run('repair-firewall');
    expect([result.ok, result.message, result.cancelled]).toEqual([false, message, cancelled]);
  });
});

describe('the repair at start', () => {
  const marker = { interfaceAlias: GYM_ADAPTER, ip: '192.0.0.250', wasDhcp: true };

  // Three starts in a row: the prompt is declined, then accepted, then there is nothing left to
  // do. Only a result with `ok` deletes the marker, so the declined one must leave it for the next
  // start.
  test('asks again at each start until the address is gone and the adapter is back on DHCP', async () => {
    const log = vi.spyOn(console, 'log').mockImplementation(() => {});
    const { elevation, network } = await openComputer();
    await elevation.markPendingTempIp(marker);
    // The marker doubles as the parameters. `wasDhcp` is in no action's list and therefore never
    // reaches the script.
    await elevation.run('add-temp-ip', marker);

    network.set({ declinesPrompts: true });
    await tempIpRecovery(elevation).start();
    expect(log).toHaveBeenLastCalledWith(
      '[Main] IP temporal pendiente reparada: ok=false Elevación cancelada por el usuario',
    );
    expect(await elevation.getPendingTempIp()).toMatchObject(marker);

    network.set({ declinesPrompts: false });
    await tempIpRecovery(elevation).start();
    // `wasDhcp: true` in the marker became `restoreDhcp`, so the one repair both removes the
    // address and returns the adapter to DHCP.
    expect(network.adapter(GYM_ADAPTER)).toMatchObject({ dhcp: true, addresses: [] });

    await tempIpRecovery(elevation).start();
    // The last start adds no entry: the marker was gone, so the user isn't asked again.
    expect(network.prompts).toEqual(['add-temp-ip', 'remove-temp-ip', 'remove-temp-ip']);
  });

  // Three ways to hold nothing usable: text cut off in the middle fails to parse, 'null' fails
  // when its alias is read, and an empty `ip` is caught by `recoverPendingTempIp` itself.
  test.each(['{"interfaceAl', 'null', '{"interfaceAlias":"Ethernet","ip":""}'])(
    'deletes the marker %s without a prompt',
    async (text) => {
      const { elevation, network, folder } = await openComputer();
      const file = path.join(folder, 'pending-temp-ip.json');
      mkdirSync(folder, { recursive: true });
      // Written directly, because `markPendingTempIp` would always produce complete JSON.
      writeFileSync(file, text);
      expect(await elevation.recoverPendingTempIp()).toBeNull();
      expect([existsSync(file), network.prompts]).toEqual([false, []]);
    },
  );

  test('logs a marker whose alias is refused, keeps it, and lets the start go on', async () => {
    const logError = vi.spyOn(console, 'error').mockImplementation(() => {});
    const { elevation } = await openComputer();
    // `markPendingTempIp` checks nothing, so the alias is refused only when the repair calls
    // `run`. That rejection skips the clearing of the marker, and `tempIpRecovery` catches it.
    await elevation.markPendingTempIp({ ...marker, interfaceAlias: 'Conexión' });
    await tempIpRecovery(elevation).start();
    expect(logError).toHaveBeenCalledWith('[Main] Error reparando IP temporal pendiente:', expect.any(Error));
    expect(await elevation.getPendingTempIp()).not.toBeNull();
  });
});
