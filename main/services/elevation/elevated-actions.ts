/** What `resources/scripts/elevated-actions.ps1` may be asked to do, and how its answer is read. */
import type { ElevationResult } from '@main/bridge/types/system.types';

export interface ElevationParams {
  interfaceAlias?: string;
  ip?: string;
  mask?: string;
  mode?: string;
  restoreDhcp?: boolean;
}

const IPV4_PATTERN = /^\d{1,3}(\.\d{1,3}){3}$/;
/**
 * `\w` covers ASCII letters, digits and the underscore only. 'Ethernet 2' passes; 'Conexión' and
 * anything with a quote in it do not.
 */
const INTERFACE_ALIAS_PATTERN = /^[\w\s().-]{1,64}$/;
const NIC_POWER_MODES = ['disable-power-saving', 'enable-power-saving'];

const isIpv4 = (value: string) => IPV4_PATTERN.test(value);

/**
 * `validate` uses `accepts` and `refusal`, `buildArgs` uses `flag`. `restoreDhcp` has no entry
 * because it is a switch without a value, which `buildArgs` appends itself.
 */
const PARAMETERS = {
  interfaceAlias: {
    flag: '-InterfaceAlias',
    accepts: (value: string) => INTERFACE_ALIAS_PATTERN.test(value),
    refusal: 'Alias de interfaz inválido',
  },
  ip: { flag: '-Ip', accepts: isIpv4, refusal: "Valor IPv4 inválido en 'ip'" },
  mask: { flag: '-Mask', accepts: isIpv4, refusal: "Valor IPv4 inválido en 'mask'" },
  mode: { flag: '-Mode', accepts: (value: string) => NIC_POWER_MODES.includes(value), refusal: 'Modo inválido' },
};

/** Nothing else is ever run as administrator, and no other parameter reaches the script. */
const REQUIRED_PARAMETERS = {
  'add-temp-ip': ['interfaceAlias', 'ip'],
  'remove-temp-ip': ['interfaceAlias', 'ip'],
  'repair-firewall': [],
  'restore-dhcp': ['interfaceAlias'],
  'set-static-ip': ['interfaceAlias', 'ip', 'mask'],
  'set-nic-power': ['interfaceAlias', 'mode'],
  'restart-nic': ['interfaceAlias'],
} as const satisfies Record<string, readonly (keyof typeof PARAMETERS)[]>;

export type ElevatedAction = keyof typeof REQUIRED_PARAMETERS;

/**
 * Throws at the first problem, in the order of the action's list, and otherwise narrows `action`
 * for the caller. `Object.hasOwn` keeps out inherited names such as 'constructor', which a plain
 * lookup would find.
 */
export function validate(action: string, params: ElevationParams): asserts action is ElevatedAction {
  // A window can send anything here.
  if (typeof action !== 'string' || !Object.hasOwn(REQUIRED_PARAMETERS, action))
    throw new Error(`Acción elevada no permitida: ${action}`);
  // Parameters outside the list are ignored, not refused: 'repair-firewall' has an empty list and
  // passes with whatever comes along.
  for (const name of REQUIRED_PARAMETERS[action as ElevatedAction]) {
    const value = params[name];
    // The type is tested first because a regular expression would turn a number into text and
    // might accept it.
    if (typeof value !== 'string' || value === '') throw new Error(`Parámetro requerido: ${name}`);
    if (!PARAMETERS[name].accepts(value)) throw new Error(`${PARAMETERS[name].refusal}: ${value}`);
  }
}

/**
 * `-File` has to stay last: PowerShell takes the next argument as the script and everything after
 * that as the script's own arguments.
 */
const POWERSHELL_OPTIONS = ['-NoProfile', '-ExecutionPolicy', 'Bypass', '-File'];

/** For parameters that have passed `validate`. */
export const buildArgs = (script: string, action: ElevatedAction, resultFile: string, params: ElevationParams) => [
  ...POWERSHELL_OPTIONS,
  script,
  action,
  '-ResultFile',
  resultFile,
  ...REQUIRED_PARAMETERS[action].flatMap((name) => [PARAMETERS[name].flag, params[name]!]),
  ...(params.restoreDhcp ? ['-RestoreDhcp'] : []),
];

/**
 * Makes an empty text count as absent, so that one `??` or one conditional spread handles both.
 */
const textOf = (value: unknown) => (typeof value === 'string' && value !== '' ? value : undefined);

/** Throws when the text is no JSON object. */
export function parseResult(action: ElevatedAction, text: string): ElevationResult {
  // `JSON.parse` doesn't accept a leading byte-order mark, so it is cut off first.
  const given = JSON.parse(text.replace(/^\uFEFF/, '')) as Record<string, unknown>;
  // Anything but an array counts as an empty list. An entry may still be null, hence the `entry?.`
  // below.
  const removed = (Array.isArray(given.removed) ? given.removed : []) as (Record<string, unknown> | null)[];
  // Optional in the result: when the script gives '' or no text, the key is left out instead of
  // being set to undefined.
  const previousValue = textOf(given.previousValue);
  const linkStatus = textOf(given.linkStatus);
  return {
    ok: Boolean(given.ok),
    action,
    message: textOf(given.message) ?? '',
    wasDhcp: Boolean(given.wasDhcp),
    removed: removed
      .map((entry) => ({ ip: textOf(entry?.ip) ?? '', prefixLength: Number(entry?.prefixLength) }))
      .filter(({ ip, prefixLength: bits }) => isIpv4(ip) && Number.isInteger(bits) && bits >= 1 && bits <= 32),
    ...(previousValue && { previousValue }),
    ...(linkStatus && { linkStatus }),
  };
}
