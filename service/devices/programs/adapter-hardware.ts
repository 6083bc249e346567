/** PowerShell's answers about one adapter's hardware: its Plug and Play parents, and its driver. */
import type { Adapter } from '../adapters';
import type { Program } from '../simulated-network';

const hop = (id: string, name: string, location: string | null) => ({ id, name, location, containerId: null });
/**
 * The model is written as "1234:5678", which becomes "USB\VID_1234&PID_5678\" followed by the
 * instance.
 */
const usbId = (model: string, instance: string) => `USB\\VID_${model.replace(':', '&PID_')}\\${instance}`;
const portText = (port: number) => `Port_#${String(port).padStart(4, '0')}.Hub_#0001`;

/**
 * Ordered from the adapter itself up to its PCI controller; isChosen relies on the adapter coming
 * first. Behind a hub, the adapter sits on the hub's port and the hub takes the outer one: with
 * port 2 and hub port 3, the adapter is at Port_#0003 and the hub at Port_#0002.
 */
function hopsOf({ description, usb }: Adapter) {
  if (!usb) return [hop('PCI\\VEN_A000&DEV_0001\\3&1&0&FE', description, 'Bus PCI 2, dispositivo 0, función 0')];
  const { model, port, hub } = usb;
  return [
    // It has no serial number, so Windows makes up an id from the port.
    hop(usbId(model, `5&1&0&${hub?.port ?? port}`), description, portText(hub?.port ?? port)),
    ...(hub ? [hop(usbId(hub.model, `4&1&0&${port}`), 'Concentrador USB genérico', portText(port))] : []),
    hop('USB\\ROOT_HUB30\\4&1&0&0', 'Concentrador raíz USB (USB 3.0)', null),
    hop('PCI\\VEN_A000&DEV_0002\\3&1&0&A0', 'Controlador de host USB 3.0', 'Bus PCI 0, dispositivo 20, función 0'),
  ];
}

/**
 * An alias decides alone. Without one, the adapter's own id must begin with the given pattern,
 * less its final asterisk, and its alias must not be in the excluded JSON list.
 */
function isChosen(adapter: Adapter, { VEK_NIC_ALIAS, VEK_NIC_PNP, VEK_NIC_EXCLUDE = '[]' }: Record<string, string>) {
  if (VEK_NIC_ALIAS) return adapter.alias === VEK_NIC_ALIAS;
  if (!VEK_NIC_PNP || (JSON.parse(VEK_NIC_EXCLUDE) as string[]).includes(adapter.alias)) return false;
  return hopsOf(adapter)[0]!.id.startsWith(VEK_NIC_PNP.replace(/\*$/, ''));
}

export default {
  matches: ({ file, args }) => file === 'powershell.exe' && args.some((arg) => arg.includes('$env:VEK_NIC_ALIAS')),
  run({ args, env }, network) {
    const [adapter, ...others] = network.adapters.filter((candidate) => isChosen(candidate, env));
    // Two matches are as useless as none: both end with empty output and, through runProgram's
    // defaults, exit code 0.
    if (!adapter || others.length > 0) return {};
    const answer = args.at(-1)!.includes('DriverVersion')
      ? { DriverVersion: '10.45.20.1', DriverDate: '2024-03-11' }
      : { nic: adapter.alias, hops: hopsOf(adapter) };
    return { stdout: `${JSON.stringify(answer)}\r\n` };
  },
} satisfies Program;
