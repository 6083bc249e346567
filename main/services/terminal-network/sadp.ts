/** The terminals' multicast discovery. A terminal answers it even without an address that this computer can reach. */
import { randomUUID } from 'node:crypto';
import { errorText } from '@main/bridge/envelope';
import type { SadpDevice, SadpProbeResult } from '@main/bridge/types/terminal-network.types';
import type { AccessContext } from '../access/access-context';
import { xmlField } from '../isapi/xml-fields';
import { localIPv4Addresses } from './local-addresses';
import { normalizeMac } from './mac-address';
import type { SadpOptions } from './terminal-network';

const SADP_MULTICAST_ADDR = '239.255.255.250';
export const SADP_PORT = 37_020;
export const SADP_WINDOW_MS = 2500;
/**
 * Rounds start at 0, 350 and 700 ms after the bind, which leaves the rest of the default window
 * for late answers.
 */
const SADP_SENDS = 3;
const SADP_SEND_GAP_MS = 350;
const NO_ADDRESS = '0.0.0.0';

/** The address that the terminal answered from; null while it has none. */
export const sourceAddressOf = ({ respondedFrom }: SadpDevice): string | null =>
  respondedFrom && respondedFrom !== NO_ADDRESS ? respondedFrom : null;

/** Only discovery tells a terminal that was never activated from one that refuses a wrong password. */
export async function isNeverActivated(
  context: Pick<AccessContext, 'host' | 'clock'>,
  ipAddress: string,
): Promise<boolean> {
  const { devices } = await runSadpProbe(context);
  const there = devices.filter(({ respondedFrom }) => respondedFrom === ipAddress);
  // Silence proves nothing, so no answer from the address gives false. Where several terminals
  // share it, a single activated one gives false too.
  return there.length > 0 && there.every(({ activated }) => !activated);
}

/**
 * Null without a MAC, since the probe lists terminals by it. The other fields fall back to an
 * empty string, null, false or port 80.
 */
export function parseProbeMatch(text: string): Omit<SadpDevice, 'respondedFrom'> | null {
  // Terminals differ in the capitals of their tags.
  const xml = text.replace(/<[^<>]*>/g, (tag) => tag.toLowerCase());
  const field = (tag: string) => xmlField(xml, tag.toLowerCase()) ?? undefined;
  const isOn = (tag: string) => field(tag)?.toLowerCase() === 'true';
  const mac = field('MAC');
  if (!mac) return null;
  const httpPort = Number(field('HttpPort'));
  return {
    mac: normalizeMac(mac),
    serialNumber: field('DeviceSN') ?? '',
    model: field('DeviceDescription') ?? '',
    ipAddress: field('IPv4Address') ?? '',
    subnetMask: field('IPv4SubnetMask') ?? '',
    gateway: field('IPv4Gateway') || null,
    httpPort: Number.isFinite(httpPort) ? httpPort : 80,
    dhcpEnabled: isOn('DHCP'),
    activated: isOn('Activated'),
    softwareVersion: field('SoftwareVersion') ?? '',
    bootTime: field('BootTime') || null,
  };
}

/**
 * Resolves when the window closes, or at once if the port cannot be bound; failures of single
 * adapters end up in `warnings`. With `from` only that one address is probed, otherwise each local
 * IPv4 address.
 */
export function runSadpProbe(
  { host, clock }: Pick<AccessContext, 'host' | 'clock'>,
  { windowMs = SADP_WINDOW_MS, from }: SadpOptions = {},
): Promise<SadpProbeResult> {
  const inquiry = Buffer.from(
    `<?xml version="1.0" encoding="utf-8"?><Probe><Uuid>{${randomUUID()}}</Uuid><Types>inquiry</Types></Probe>`,
  );
  const interfacesProbed = from ? [from] : localIPv4Addresses(host).map(({ address }) => address);
  const devices = new Map<string, SadpDevice>();
  const warnings: string[] = [];
  const warn = (where: string, error: unknown) => warnings.push(`${where}: ${errorText(error)}`);

  return new Promise((resolve) => {
    const socket = host.openUdp();
    const cancelWindow = clock.after(windowMs, end);
    // Does nothing until a round has set a timer, because the probe can end before the bind is
    // done.
    let cancelNextRound = () => {};
    let isBound = false;
    let hasEnded = false;

    // Reached from the window's timer or from a failed bind. The flag lets just the first call
    // through, as closing a Node socket twice throws.
    function end() {
      if (hasEnded) return;
      hasEnded = true;
      cancelWindow();
      cancelNextRound();
      socket.close();
      resolve({ devices: [...devices.values()], interfacesProbed, warnings });
    }

    // setMulticastInterface throws synchronously when it is refused; inside the promise that
    // becomes a rejection, which sendRound turns into a warning before it goes on to the next
    // adapter.
    const sendFrom = (address: string) =>
      new Promise<void>((sent, failed) => {
        socket.setMulticastInterface(address);
        socket.send(inquiry, SADP_PORT, SADP_MULTICAST_ADDR, (error) => (error ? failed(error) : sent()));
      });

    async function sendRound(round: number) {
      // Set before the sends, so a slow or failing adapter doesn't put off the next round.
      if (round < SADP_SENDS) cancelNextRound = clock.after(SADP_SEND_GAP_MS, () => void sendRound(round + 1));
      // One at a time: Node sends later than it is asked to, from the interface that is chosen by then.
      for (const address of interfacesProbed)
        if (!hasEnded) await sendFrom(address).catch((error) => warn(`send ${address}`, error));
    }

    socket.on('error', (error) => {
      warn('socket', error);
      // After the bind an error is only noted, since answers can still arrive on the other
      // adapters.
      if (!isBound) end();
    });
    socket.on('message', (data, sender) => {
      const text = data.toString();
      // The group also hands this computer its own inquiries.
      const device = text.includes('<ProbeMatch>') && parseProbeMatch(text);
      // A terminal that answers several inquiries keeps one entry, with the address of its latest
      // answer.
      if (device) devices.set(device.mac, { ...device, respondedFrom: sender.address });
    });
    socket.bind(SADP_PORT, NO_ADDRESS, () => {
      isBound = true;
      // The window may have closed while the bind was under way, and a closed socket accepts no
      // membership.
      if (hasEnded) return;
      for (const address of interfacesProbed) {
        try {
          socket.addMembership(SADP_MULTICAST_ADDR, address);
        } catch (error) {
          warn(`membership ${address}`, error);
        }
      }
      void sendRound(1);
    });
  });
}
