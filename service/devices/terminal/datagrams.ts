/** What a terminal sends over UDP: its answer to discovery, and its DHCP requests (RFC 2131). */
import { elements } from './answers';
import { TERMINAL_FIRMWARE, TERMINAL_MODEL, type TerminalState } from './terminal-state';

export const DISCOVERY = { address: '239.255.255.250', port: 37_020 };
export const DHCP_PORTS = { server: 67, client: 68 };
export const DHCP = { DISCOVER: 1, OFFER: 2, REQUEST: 3, ACK: 5 };

const MAGIC_COOKIE = Buffer.from([99, 130, 83, 99]);
/**
 * The fixed header takes 236 bytes and the cookie 4 more; the options follow.
 */
const OPTIONS_AT = 240;

export const isInquiry = (data: Buffer): boolean => /<Probe>.*<Types>inquiry<\/Types><\/Probe>/.test(data.toString());

/**
 * While the terminal has no address it still answers, with 0.0.0.0.
 */
export function probeMatch(state: TerminalState, address: string | null): Buffer {
  const ProbeMatch = {
    Types: 'inquiry',
    DeviceDescription: TERMINAL_MODEL,
    DeviceSN: state.serialNumber,
    HttpPort: state.port,
    MAC: state.mac.replaceAll(':', '-'),
    IPv4Address: address ?? '0.0.0.0',
    IPv4SubnetMask: state.subnetMask,
    IPv4Gateway: state.gateway,
    DHCP: state.dhcp,
    SoftwareVersion: TERMINAL_FIRMWARE,
    BootTime: '2026-01-05 06:00:00',
    Activated: state.activated,
  };
  return Buffer.from(`<?xml version="1.0" encoding="UTF-8"?>${elements({ ProbeMatch })}`);
}

const macBytes = (mac: string) => Buffer.from(mac.replaceAll(':', ''), 'hex');

export function dhcpRequest(type: number, xid: number, mac: string, requested?: string): Buffer {
  // Filled with zeros, so the fields not set below, such as the client's own address, count as
  // empty.
  const header = Buffer.alloc(OPTIONS_AT);
  header.set([1, 1, 6]);
  header.writeUInt32BE(xid, 4);
  // Asks for the answer by broadcast.
  header.writeUInt16BE(0x80_00, 10);
  header.set(macBytes(mac), 28);
  header.set(MAGIC_COOKIE, 236);
  const wish = requested ? [50, 4, ...requested.split('.').map(Number)] : [];
  return Buffer.concat([header, Buffer.from([53, 1, type, ...wish, 255])]);
}

/** Null unless it is a server's complete answer to this terminal's request. */
export function readDhcpReply(data: Buffer, xid: number, mac: string) {
  // The length is checked first, since reading the number from a shorter datagram would throw. The
  // transaction number and the MAC tell this terminal's answer from those that others receive by
  // the same broadcast.
  const isOwn =
    data.length > OPTIONS_AT &&
    data[0] === 2 &&
    data.readUInt32BE(4) === xid &&
    data.subarray(28, 34).equals(macBytes(mac)) &&
    data.subarray(236, OPTIONS_AT).equals(MAGIC_COOKIE);
  if (!isOwn) return null;
  const options = new Map<number, Buffer>();
  // Each option is a code, a length and that many bytes, so 53, 1, 2 moves on by three. The loop
  // ends at code 255, or when no length byte is left.
  for (let at = OPTIONS_AT; at + 1 < data.length && data[at] !== 255; at += 2 + data[at + 1]!)
    options.set(data[at]!, data.subarray(at + 2, at + 2 + data[at + 1]!));
  // Message type, server, lease time and mask must all be there, though the server and the time
  // aren't passed on.
  if (![53, 54, 51, 1].every((code) => options.has(code))) return null;
  return { type: options.get(53)![0], address: data.subarray(16, 20).join('.'), mask: options.get(1)!.join('.') };
}
