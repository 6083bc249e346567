/*
 * Checks the address ranges and the link rule by collecting the wrongly judged entries, so that a
 * failure names them.
 */
import { expect, it } from 'vitest';
import { apuntaALaRedLocal, isReservedAddress } from './reserved-hosts';

/**
 * Without the trim, the line break that opens a list would give an empty text, which counts as
 * reserved.
 */
const words = (text: string) => text.trim().split(/\s+/);

it('tells reserved addresses from public ones, at the edges of their ranges too', () => {
  const reserved = words(`
    0.0.0.0 10.255.255.255 100.64.0.0 100.127.255.255 127.0.0.1 169.254.169.254 172.31.255.255 192.0.0.8
    192.168.0.1 198.19.255.255 203.0.113.9 224.0.0.251 255.255.255.255
    :: ::1 [::1] ::127.0.0.1 64:ff9b::a00:1 fd12::1 fe80::1 febf::1 ff02::fb 2001:db8::5 2002:c0a8:101::1
    ::ffff:127.0.0.1 ::FFFF:192.168.1.1 ::ffff:7f00:1 0:0:0:0:0:ffff:7f00:0001 ::ffff:0:127.0.0.1`);
  const open = words(`
    1.1.1.1 9.255.255.255 11.0.0.0 100.63.255.255 100.128.0.0 172.15.0.1 172.32.0.1 192.0.1.1 198.17.255.255
    223.255.255.255 ::ffff:8.8.8.8 ::ffff:808:808 2606:4700::1111 2001:4860:4860::8888`);
  // What can't be read as an address counts as reserved, such as one with a leading zero or a
  // number over 255.
  const noAddresses = ['', ...words('localhost 010.0.0.1 8.8.8 8.8.8.256 fe80::1%eth0 1::2::3 :::1')];
  expect([...reserved, ...noAddresses].filter((address) => !isReservedAddress(address))).toEqual([]);
  expect(open.filter(isReservedAddress)).toEqual([]);
});

it('recognises links into the local network by their host alone', () => {
  // `URL` turns the decimal, hexadecimal and octal hosts into the dotted loopback address before
  // the check. The last entry can't be parsed, and that counts as local.
  const local = words(`
    http://localhost/a.png https://LOCALHOST.:8080/a.png http://app.localhost/ http://impresora.local./a.png
    http://2130706433/ http://0x7f.1/ http://017700000001/ http://[::ffff:127.0.0.1]/ sin-esquema`);
  // A local name is recognised only at the end of the host, and `local` only after a dot.
  const open = words(
    'https://localhost.example.com/a.png https://mylocal/a.png https://local.example/a.png http://8.8.8.8/',
  );
  expect(local.filter((link) => !apuntaALaRedLocal(link))).toEqual([]);
  expect(open.filter(apuntaALaRedLocal)).toEqual([]);
});
