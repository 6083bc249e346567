/** Which hosts no link from a file may lead to: this computer, the local network, and addresses of no public site. */

/** The binary digits of an address; empty for a text that is no IP address. */
function bitsOf(address: string): { family: 4 | 6; bits: string } | null {
  const inBits = (numbers: readonly number[], width: number) =>
    numbers.map((number) => number.toString(2).padStart(width, '0')).join('');
  if (/^\d+(\.\d+){3}$/.test(address)) {
    const bytes = address.split('.').map(Number);
    // A leading zero makes some systems read the number as octal.
    if (bytes.join('.') !== address || bytes.some((byte) => byte > 255)) return null;
    return { family: 4, bits: inBits(bytes, 8) };
  }
  if (!address.includes(':') || !URL.canParse(`http://[${address}]`)) return null;
  // `URL` writes every IPv6 address in one way, with hexadecimal groups alone.
  const [start = [], end = []] = new URL(`http://[${address}]`).hostname
    .slice(1, -1)
    .split('::')
    .map((half) => half.split(':').filter(Boolean))
    .map((groups) => groups.map((group) => parseInt(group, 16)));
  const between = Array.from({ length: 8 - start.length - end.length }, () => 0);
  return { family: 6, bits: inBits([...start, ...between, ...end], 16) };
}

const RESERVED_RANGES = [
  '0.0.0.0/8',
  '10.0.0.0/8',
  '100.64.0.0/10',
  '127.0.0.0/8',
  // Link-local, including the addresses at which cloud servers find their credentials.
  '169.254.0.0/16',
  '172.16.0.0/12',
  '192.0.0.0/24',
  '192.0.2.0/24',
  '192.168.0.0/16',
  '198.18.0.0/15',
  '198.51.100.0/24',
  '203.0.113.0/24',
  '224.0.0.0/4',
  '240.0.0.0/4',
  // "::", "::1", and the old forms of an IPv4 address in an IPv6 one.
  '::/96',
  '::ffff:0:0:0/96',
  '64:ff9b::/96',
  '64:ff9b:1::/48',
  '100::/64',
  // Tunnels, whose addresses contain an IPv4 address too.
  '2001::/32',
  '2002::/16',
  '2001:db8::/32',
  'fc00::/7',
  'fe80::/10',
  'fec0::/10',
  'ff00::/8',
].map((range) => {
  const [address = '', length] = range.split('/');
  const { family, bits } = bitsOf(address)!;
  return { family, prefix: bits.slice(0, Number(length)) };
});

const MAPPED_IPV4 = '0'.repeat(80) + '1'.repeat(16);

/** Also true for whatever is no IP address. An IPv6 address may have its brackets. */
export function isReservedAddress(address: string): boolean {
  const read = bitsOf(address.replace(/^\[(.*)\]$/, '$1'));
  if (!read) return true;
  const isMapped = read.family === 6 && read.bits.startsWith(MAPPED_IPV4);
  const { family, bits } = isMapped ? { family: 4, bits: read.bits.slice(MAPPED_IPV4.length) } : read;
  return RESERVED_RANGES.some((range) => range.family === family && bits.startsWith(range.prefix));
}

/** For hosts as `URL.hostname` gives them: lower-case, IPv4 addresses with dots, IPv6 addresses in brackets. */
export const isIpAddress = (host: string): boolean => host.startsWith('[') || /^\d+(\.\d+){3}$/.test(host);

/** Names that mean this computer or one beside it. A final dot changes nothing about a name. */
export const isLocalName = (host: string): boolean => /(^|\.)localhost\.?$|\.local\.?$/i.test(host);

/** What can be said of a link without asking a name server: its host is a local name or a reserved address. */
export function apuntaALaRedLocal(link: string): boolean {
  if (!URL.canParse(link)) return true;
  const { hostname } = new URL(link);
  return isLocalName(hostname) || (isIpAddress(hostname) && isReservedAddress(hostname));
}
