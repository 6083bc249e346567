/** The simulated computer's network adapters. */

export interface AdapterAddress {
  ip: string;
  prefixLength: number;
}

/** A router on an adapter's cable: the gateway and DHCP server of a /24. */
export interface Router {
  address: string;
  /** What it lends this computer. */
  lease: string;
  /** Other things on that network, which answer a ping and refuse connections. */
  neighbours: string[];
  /** Those that ignore a ping. */
  silent?: string[];
  /** While it restarts, it gives no address. The link holds, as by a switch. */
  restarting?: boolean;
}

/** Where a USB adapter is plugged in. Models are "vendor:product" in hexadecimal. */
interface UsbPlug {
  model: string;
  /** The computer's port. */
  port: number;
  hub?: { model: string; port: number };
}

export interface Adapter {
  alias: string;
  description: string;
  mac: string;
  /** False while its own cable is out or it is disabled. Without a router it also needs a terminal to have a link. */
  plugged: boolean;
  /** Without a link until it is restarted, as a USB adapter may be after saving power. */
  hung?: boolean;
  /** Unless false, Windows may switch it off. */
  savesPower?: boolean;
  dhcp: boolean;
  /** Its fixed addresses. Windows keeps them while the adapter is down. */
  addresses: AdapterAddress[];
  /** Its fixed gateway; on DHCP the router's is used. */
  gateway: string | null;
  router: Router | null;
  /** Missing for an adapter on the main board. */
  usb?: UsbPlug;
}

/** On the gym's network, with the internet. */
export const GYM_ADAPTER = 'Ethernet';
/** A USB adapter with nothing on it, for a direct cable to a terminal. */
export const SPARE_ADAPTER = 'Ethernet 2';
export const DESK_ADDRESS = '192.168.1.10';

export const defaultAdapters = (): Adapter[] => [
  {
    alias: GYM_ADAPTER,
    description: 'PCIe Gigabit Ethernet Controller',
    mac: '02:00:00:00:00:01',
    plugged: true,
    dhcp: true,
    addresses: [],
    gateway: null,
    router: { address: '192.168.1.1', lease: DESK_ADDRESS, neighbours: ['192.168.1.20', '192.168.1.200'] },
  },
  {
    alias: SPARE_ADAPTER,
    description: 'USB Gigabit Ethernet Adapter',
    mac: '02:00:00:00:00:02',
    plugged: true,
    dhcp: true,
    addresses: [],
    gateway: null,
    router: null,
    usb: { model: 'A001:0001', port: 2 },
  },
];

/** What an adapter has while its link is up. On DHCP with nobody to answer, Windows makes up a link-local address. */
export function addressesWhenUp({ dhcp, router, addresses }: Adapter): AdapterAddress[] {
  if (dhcp && router && !router.restarting) return [{ ip: router.lease, prefixLength: 24 }, ...addresses];
  return addresses.length > 0 ? addresses : [{ ip: '169.254.83.107', prefixLength: 16 }];
}

export const gatewayOf = ({ dhcp, router, gateway }: Adapter): string | null =>
  dhcp ? (router && !router.restarting ? router.address : null) : gateway;
