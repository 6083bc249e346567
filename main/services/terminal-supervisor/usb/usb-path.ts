/** A USB path: the Plug and Play nodes from a network adapter (first) up to its PCI controller (last). */
import type { UsbHop } from '@main/bridge/types/terminal-status.types';

export type UsbPath = readonly UsbHop[];

export interface UsbHub {
  modelo: string;
  /** The container id, which one physical hub keeps at every speed. */
  aparato: string | null;
}

const USB_VENDOR_NAMES: Record<string, string> = {
  '05E3': 'Genesys Logic',
  '1A86': 'WCH',
  '0BDA': 'Realtek',
  '0B95': 'ASIX',
  '2109': 'VIA Labs',
  '174C': 'ASMedia',
  '8087': 'Intel',
  '0451': 'Texas Instruments',
  '04B4': 'Cypress',
  '1A40': 'Terminus',
};

const NULL_CONTAINER_IDS = ['00000000-0000-0000-FFFF-FFFFFFFFFFFF', '00000000-0000-0000-0000-000000000000'];

const isPciNode = ({ id }: UsbHop) => /^PCI\\/i.test(id);
const isRootHub = ({ id }: UsbHop) => /^USB\\ROOT_HUB/i.test(id);

export const textOrNull = (value: unknown): string | null => (typeof value === 'string' ? value : null);

/** Null for what is no hop. */
export function readHop(item: unknown): UsbHop | null {
  const { id, name, location, containerId } = (item ?? {}) as Record<string, unknown>;
  if (typeof id !== 'string' || id === '') return null;
  return { id, name: textOrNull(name), location: textOrNull(location), containerId: textOrNull(containerId) };
}

/** "VVVV:PPPP", the vendor and product of a USB node. */
function usbVidPid(id: string): string | null {
  const match = /^USB\\VID_([\dA-F]{4})&PID_([\dA-F]{4})/i.exec(id);
  return match && `${match[1]}:${match[2]}`.toUpperCase();
}

export const usbVendorOf = (model: string): string => model.slice(0, 4);

export function usbModelLabel(model: string): string {
  const vendor = USB_VENDOR_NAMES[usbVendorOf(model)];
  return vendor ? `${model} (${vendor})` : model;
}

function usbPortNumber(location: string | null): number | null {
  const match = /Port_#(\d+)/i.exec(location ?? '');
  return match && Number(match[1]);
}

function usbContainerId({ containerId }: UsbHop): string | null {
  const id = containerId?.replace(/[{}]/g, '').trim().toUpperCase();
  return id && !NULL_CONTAINER_IDS.includes(id) ? id : null;
}

export function usbController(hops: UsbPath): UsbHop | null {
  const last = hops.at(-1);
  return last && isPciNode(last) ? last : null;
}

/** A path read while the adapter was coming or going has gaps, and would look like a change. */
export function isCompleteUsbPath(hops: UsbPath): boolean {
  if (!usbController(hops)) return false;
  // An adapter on the main board.
  if (hops.length === 1) return true;
  return (
    hops.length >= 3 &&
    isRootHub(hops.at(-2)!) &&
    hops.slice(0, -2).every((hop) => /^USB\\/i.test(hop.id) && !isRootHub(hop) && Boolean(hop.location))
  );
}

export const usbPathKey = (hops: UsbPath): string =>
  JSON.stringify(hops.map(({ id, location }) => [id.toUpperCase(), usbPortNumber(location)]));

export const usbAdapterModel = ([adapter]: UsbPath): string | null => (adapter ? usbVidPid(adapter.id) : null);

/** From the adapter's side. A node of the adapter's own model is its composite parent, not a hub. */
export const usbHubs = (hops: UsbPath): UsbHub[] =>
  hops
    .slice(1)
    .filter((hop) => !isRootHub(hop) && !isPciNode(hop))
    .map((hop) => ({ modelo: usbVidPid(hop.id) ?? hop.id.toUpperCase(), aparato: usbContainerId(hop) }))
    .filter(({ modelo }) => modelo !== usbAdapterModel(hops));

/** Windows makes up an id with "&" for a device without a serial number, and another one in each port. */
export function usbAdapterSerial(hops: UsbPath): string | null {
  const model = usbAdapterModel(hops);
  const serials = hops
    .slice(0, 2)
    .filter(({ id }) => model && usbVidPid(id) === model)
    .map(({ id }) => id.split('\\')[2]?.toUpperCase());
  return serials.find((serial) => serial && !serial.includes('&')) ?? null;
}

/** From the root hub down to the adapter. */
export function usbPortsOfPath(hops: UsbPath): number[] {
  const rootHub = hops.findIndex(isRootHub);
  return (rootHub === -1 ? hops : hops.slice(0, rootHub))
    .flatMap(({ location }) => usbPortNumber(location) ?? [])
    .toReversed();
}

/** "Bus PCI 0, puertos 4 → 2, por 05E3:0610 (…), adaptador 0BDA:8153 n.º 001000001". */
export function describeUsbPath(hops: UsbPath): string {
  const controller = usbController(hops);
  const bus =
    /Bus PCI \d+|PCI bus \d+/i.exec(controller?.location ?? '')?.[0] || controller?.name || 'controlador desconocido';
  if (controller && hops.length === 1) return `${bus}, tarjeta integrada`;

  const ports = usbPortsOfPath(hops);
  const hubs = usbHubs(hops).map(({ modelo }) => usbModelLabel(modelo));
  const model = usbAdapterModel(hops);
  const serial = usbAdapterSerial(hops);
  return [
    bus,
    ports.length > 0 && `${ports.length === 1 ? 'puerto' : 'puertos'} ${ports.join(' → ')}`,
    hubs.length > 0 ? `por ${hubs.toReversed().join(' → ')}` : 'sin concentradores',
    model && `adaptador ${model}${serial ? ` n.º ${serial}` : ''}`,
  ]
    .filter(Boolean)
    .join(', ');
}
