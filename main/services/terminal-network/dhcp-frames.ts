/** The part of DHCP's frames (RFC 2131) that lending one address needs. */
import { normalizeMac } from './mac-address';
import { parseOctets } from './nic-rules';

export const DHCP_MESSAGE = { DISCOVER: 1, OFFER: 2, REQUEST: 3, ACK: 5 } as const;
export const BOOTREQUEST = 1;
const BOOTREPLY = 2;
const ETHERNET = 1;
const MAC_BYTES = 6;
const DHCP_MAGIC_COOKIE = Buffer.from([99, 130, 83, 99]);

const AT = { op: 0, hlen: 2, xid: 4, flags: 10, yiaddr: 16, chaddr: 28, cookie: 236, options: 240 };
const OPTION = { pad: 0, subnetMask: 1, requestedIp: 50, leaseTime: 51, messageType: 53, serverId: 54, end: 255 };

export interface DhcpFrame {
  op: number;
  xid: number;
  flags: number;
  clientMac: string;
  messageType: number | null;
  requestedIp: string | null;
}

export interface DhcpReplySpec extends Pick<DhcpFrame, 'xid' | 'flags' | 'clientMac'> {
  messageType: number;
  offerIp: string;
  serverIp: string;
  subnetMask: string;
  leaseSeconds: number;
}

/** Stops at an option that runs past the end of the frame. */
function* optionsOf(bytes: Buffer): Generator<[code: number, data: Buffer]> {
  let at = AT.options;
  while (at < bytes.length && bytes[at] !== OPTION.end) {
    const code = bytes[at++]!;
    if (code === OPTION.pad) continue;
    const length = bytes[at++];
    if (length === undefined || at + length > bytes.length) return;
    yield [code, bytes.subarray(at, at + length)];
    at += length;
  }
}

export function parseDhcpPacket(bytes: Buffer): DhcpFrame | null {
  if (!bytes.subarray(AT.cookie, AT.options).equals(DHCP_MAGIC_COOKIE)) return null;
  const hlen = bytes[AT.hlen]!;
  const mac = bytes.subarray(AT.chaddr, AT.chaddr + (hlen >= 1 && hlen <= 16 ? hlen : MAC_BYTES));
  const frame: DhcpFrame = {
    op: bytes[AT.op]!,
    xid: bytes.readUInt32BE(AT.xid),
    flags: bytes.readUInt16BE(AT.flags),
    clientMac: [...mac].map((byte) => byte.toString(16).padStart(2, '0')).join('-'),
    messageType: null,
    requestedIp: null,
  };
  for (const [code, data] of optionsOf(bytes)) {
    if (code === OPTION.messageType && data.length >= 1) frame.messageType = data[0]!;
    if (code === OPTION.requestedIp && data.length === 4) frame.requestedIp = data.join('.');
  }
  return frame;
}

function ipv4ToBytes(text: string): number[] {
  const bytes = parseOctets(text);
  if (!bytes) throw new Error(`IPv4 inválida: ${text}`);
  return bytes;
}

function macToBytes(mac: string): number[] {
  const parts = normalizeMac(mac).split('-');
  if (parts.length !== MAC_BYTES || !parts.every((part) => /^[\da-f]{1,2}$/.test(part)))
    throw new Error(`MAC inválida: ${mac}`);
  return parts.map((part) => Number.parseInt(part, 16));
}

/** Names no router and no DNS server: the cable leads only to this computer. */
export function buildDhcpReply(spec: DhcpReplySpec): Buffer {
  const header = Buffer.alloc(AT.options);
  header.set([BOOTREPLY, ETHERNET, MAC_BYTES], AT.op);
  header.writeUInt32BE(spec.xid, AT.xid);
  header.writeUInt16BE(spec.flags, AT.flags);
  header.set(macToBytes(spec.clientMac), AT.chaddr);
  header.set(ipv4ToBytes(spec.offerIp), AT.yiaddr);
  header.set(DHCP_MAGIC_COOKIE, AT.cookie);

  const leaseTime = Buffer.alloc(4);
  leaseTime.writeUInt32BE(spec.leaseSeconds);
  const option = (code: number, data: number[] | Buffer) => Buffer.from([code, data.length, ...data]);
  return Buffer.concat([
    header,
    option(OPTION.messageType, [spec.messageType]),
    option(OPTION.serverId, ipv4ToBytes(spec.serverIp)),
    option(OPTION.leaseTime, leaseTime),
    option(OPTION.subnetMask, ipv4ToBytes(spec.subnetMask)),
    Buffer.from([OPTION.end]),
  ]);
}
