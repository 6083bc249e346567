/** PowerShell, asked to run `elevated-actions.ps1` as administrator: the prompt, then the action on the adapters. */
import { existsSync, writeFileSync } from 'node:fs';
import { isValidIpv4, maskToPrefix } from '@/common/text/ipv4';
import { gatewayOf, type Adapter } from '../adapters';
import type { Program, SimulatedNetwork } from '../simulated-network';

/**
 * The only group captures the argument list. The s flag lets the dots cross line breaks.
 */
const COMMAND = /^\$p = Start-Process .* -Verb RunAs -Wait -PassThru -ArgumentList (.*); exit \$p\.ExitCode$/s;
/**
 * The first alternative is a literal wrapped in double quotes by [char]34, the second a bare one.
 * The wrapped form starts at its parenthesis, so it is matched whole before its inner literal
 * could pass for a bare one. Inside either, two single quotes stand for one.
 */
const LITERAL = /\(\[char]34 \+ '((?:[^']|'')*)' \+ \[char]34\)|'((?:[^']|'')*)'/g;

/** As the elevated process receives them: what isn't in double quotes falls apart at its blanks. */
const argumentsOf = (literals: string): string[] =>
  [...literals.matchAll(LITERAL)]
    .flatMap(([, quoted, bare]) => quoted ?? bare!.split(' '))
    .map((argument) => argument.replaceAll("''", "'"));

interface Call {
  network: SimulatedNetwork;
  /** Throws as the script does when there is none of that name. */
  adapter(): Adapter;
  /** The value after a flag such as "-Ip". */
  value(flag: string): string;
  has(flag: string): boolean;
}

/**
 * A function rather than a constant, so that two adapters never share one addresses array.
 */
const onDhcp = () => ({ dhcp: true, addresses: [], gateway: null });

/**
 * Checks an address before anything is changed, and throws with the message that ends up in the
 * result file. A prefix of null or 0 is refused like a malformed address.
 */
function newAddress({ network, adapter, value }: Call, prefixLength: number | null) {
  const ip = value('-Ip');
  if (!isValidIpv4(ip) || !prefixLength) throw new Error('Windows rechazó el cambio: El parámetro no es correcto.');
  const { alias, router } = adapter();
  // Whoever could hold the address on this adapter's cable, including devices that don't answer a
  // ping. A terminal that isn't running doesn't count, nor do this computer's own addresses.
  const others = [
    ...(router ? [router.address, ...router.neighbours, ...(router.silent ?? [])] : []),
    ...network.terminals.filter((t) => t.isRunning && t.state.pluggedInto === alias).map((t) => t.address),
  ];
  if (others.includes(ip)) throw new Error(`Otro equipo de la red ya usa la dirección ${ip}.`);
  return { ip, prefixLength };
}

/** Each answers with its fields of the result file. */
const ACTIONS: Record<string, (call: Call) => { message: string; [field: string]: unknown }> = {
  'add-temp-ip'(call) {
    const adapter = call.adapter();
    const { dhcp: wasDhcp, router } = adapter;
    const added = newAddress(call, 24);
    const lease = wasDhcp && router ? [{ ip: router.lease, prefixLength: 24 }] : [];
    // A stored entry with the same address is replaced, so repeating the action doesn't list it
    // twice.
    const addresses = [...lease, ...adapter.addresses.filter(({ ip }) => ip !== added.ip), added];
    // gatewayOf runs before the assignment, so it still sees the adapter as it was on DHCP.
    Object.assign(adapter, { addresses, gateway: gatewayOf(adapter), dhcp: false });
    return { message: `Se agregó la dirección temporal ${added.ip}.`, wasDhcp };
  },
  'remove-temp-ip'({ adapter, value, has }) {
    const addresses = adapter().addresses.filter(({ ip }) => ip !== value('-Ip'));
    // Without the flag, the remaining addresses stay and the adapter keeps its present DHCP
    // setting.
    Object.assign(adapter(), has('-RestoreDhcp') ? onDhcp() : { addresses });
    return { message: `Se quitó la dirección temporal ${value('-Ip')}.` };
  },
  'repair-firewall'({ network }) {
    network.set({ firewallBlocks: false });
    return { message: 'El Firewall de Windows ya permite los avisos del terminal y sus peticiones de dirección.' };
  },
  'restore-dhcp'({ adapter }) {
    // Read before the reset, which puts a new array in place and leaves this one intact for the
    // answer.
    const { addresses: removed, dhcp: wasDhcp } = adapter();
    Object.assign(adapter(), onDhcp());
    return { message: 'La tarjeta volvió a dirección automática.', removed, wasDhcp };
  },
  'set-static-ip'(call) {
    const wasDhcp = call.adapter().dhcp;
    // Throws before the assignment below, so a refused address leaves the adapter as it was.
    const address = newAddress(call, maskToPrefix(call.value('-Mask')));
    Object.assign(call.adapter(), { dhcp: false, addresses: [address], gateway: null });
    return { message: `La tarjeta quedó con la dirección ${address.ip}.`, wasDhcp };
  },
  'set-nic-power'({ adapter, value }) {
    // An adapter whose setting was never given counts as saving power; only an explicit false is
    // "False".
    const previousValue = adapter().savesPower === false ? 'False' : 'True';
    const savesPower = value('-Mode') === 'enable-power-saving';
    Object.assign(adapter(), { savesPower });
    return { message: `Se ${savesPower ? 'activó' : 'desactivó'} el ahorro de energía de la tarjeta.`, previousValue };
  },
  'restart-nic'({ network, adapter }) {
    // Must come before isUp, which reports a hung adapter as down. The link can still be
    // "Disconnected" afterwards, if nothing on the cable is on.
    adapter().hung = false;
    return { message: 'Se reinició la tarjeta de red.', linkStatus: network.isUp(adapter()) ? 'Up' : 'Disconnected' };
  },
};

export default {
  matches: ({ file, args }) => file === 'powershell.exe' && COMMAND.test(args.at(-1)!),
  async run(program, network) {
    const args = argumentsOf(COMMAND.exec(program.args.at(-1)!)![1]!);
    const has = (flag: string) => args.includes(flag);
    const value = (flag: string) => (has(flag) ? args[args.indexOf(flag) + 1]! : '');
    // The script's path follows "-File" and the action comes right after it, hence the offset of
    // two.
    const action = args[args.indexOf('-File') + 2]!;

    network.prompts.push(action);
    // Awaited before declinesPrompts is read, so the callback can still decide the answer to this
    // very prompt.
    await network.switches.atPrompt?.(action);
    if (network.switches.declinesPrompts)
      return { stderr: 'Start-Process : No se puede ejecutar este comando: El usuario ha cancelado la operación.\r\n' };
    // Ends without a result file, so the exit code is the only sign of it.
    if (!existsSync(value('-File')) || !ACTIONS[action]) return { code: 1 };

    // Looked up on demand, so an unknown alias throws inside the try below, and doesn't disturb an
    // action that needs no adapter.
    const adapter = () => {
      const found = network.adapter(value('-InterfaceAlias'));
      if (!found) throw new Error(`No se encontró la tarjeta de red '${value('-InterfaceAlias')}'.`);
      return found;
    };
    let result;
    try {
      result = { ok: true, ...ACTIONS[action]({ network, adapter, value, has }) };
    } catch (error) {
      result = { ok: false, message: (error as Error).message };
    }
    // The actions change adapters directly, so the new table must be written here, before the
    // result tells the caller that the change is done.
    network.publish();
    // Starts with a byte order mark, which a reader must strip before JSON.parse. The defaults
    // come first so an action's own fields win; a failure keeps wasDhcp false and removed empty.
    writeFileSync(value('-ResultFile'), `\uFEFF${JSON.stringify({ wasDhcp: false, removed: [], ...result })}`);
    return { code: result.ok ? 0 : 1 };
  },
} satisfies Program;
