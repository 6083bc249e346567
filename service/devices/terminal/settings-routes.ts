/** Clock, address and event host. These routes take and give XML. */
import { MINUTE_MS } from '@/common/days/time-zones';
import { isUsableMask, isValidIpv4 } from '@/common/text/ipv4';
import { elementOf, need, XML_OK, xmlDocument } from './answers';
import { TERMINAL_FIRMWARE, TERMINAL_MODEL, type TerminalState } from './terminal-state';

/**
 * What a route gets to work with. Changes to `state` take effect at once, those given to
 * `afterAnswer` only later.
 */
interface Settings {
  state: TerminalState;
  address: string | null;
  /** The true time. */
  now: number;
  /** Applied once the answer has left, since a new address ends the connection. */
  afterAnswer(changes: Partial<TerminalState>): void;
}

/** The terminal's own clock: "2026-03-09T08:15:00-06:00". */
export function localTime({ clockOffsetMs, utcOffsetMinutes }: TerminalState, now: number): string {
  // Shifts the instant and reads it as UTC, then cuts off the milliseconds and the "Z". At
  // 14:15:00 UTC, with an offset of -360 minutes and no clock error, this gives 08:15:00.
  const wall = new Date(now + clockOffsetMs + utcOffsetMinutes * MINUTE_MS).toISOString().slice(0, 19);
  // Formats the offset as a time of day: 360 minutes after midnight reads "06:00". The sign is
  // added separately.
  const offset = new Date(Math.abs(utcOffsetMinutes) * MINUTE_MS).toISOString().slice(11, 16);
  return `${wall}${utcOffsetMinutes < 0 ? '-' : '+'}${offset}`;
}

/**
 * Shared by the XML route below and the terminal's JSON answer to the same call.
 */
export const deviceInfo = ({ name, serialNumber, mac }: TerminalState) => ({
  deviceName: name,
  deviceID: '255',
  model: TERMINAL_MODEL,
  serialNumber,
  macAddress: mac,
  firmwareVersion: TERMINAL_FIRMWARE,
});

/**
 * The returned lookup gives an empty text for a missing element, so the checks treat missing and
 * empty alike. Only a missing root is refused here.
 */
function rootOf(xml: string, root: string): (tag: string) => string {
  const content = elementOf(xml, root);
  need(content !== undefined, root);
  return (tag) => elementOf(content, tag) ?? '';
}

/** By method and path under /ISAPI. */
export const settingsRoutes: Record<string, (settings: Settings, xml: string) => string> = {
  'GET System/deviceInfo': ({ state }) => xmlDocument('DeviceInfo', deviceInfo(state)),

  'GET System/time': ({ state, now }) =>
    xmlDocument('Time', { timeMode: 'manual', localTime: localTime(state, now), timeZone: state.timeZone }),
  'PUT System/time'({ state, now }, xml) {
    const field = rootOf(xml, 'Time');
    need(field('timeMode') === 'manual', 'timeMode');
    // A zone at the end of the time is accepted but dropped.
    const [, wall] = /^(\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d)(?:Z|[+-]\d\d:\d\d)?$/.exec(field('localTime')) ?? [];
    need(wall, 'localTime');
    // "CST+6:00:00" gives "+", 6 and 00, and so an offset of -360 minutes.
    const [, sign, hours, minutes] = /^[A-Za-z]{3,}([+-])(\d\d?):(\d\d):00$/.exec(field('timeZone')) ?? [];
    need(sign, 'timeZone');
    // The zone text counts west as positive, and it alone decides the offset.
    state.utcOffsetMinutes = (sign === '+' ? -1 : 1) * (Number(hours) * 60 + Number(minutes));
    state.timeZone = field('timeZone');
    // Needs the new offset, set above. Setting 08:15:00 at -360 minutes means 14:15:00 UTC; if it
    // is truly 14:14:58.4, the clock runs 2000 ms ahead. Rounding the true time down to its second
    // makes setting the current second give 0, not -400.
    state.clockOffsetMs =
      new Date(`${wall}Z`).getTime() - state.utcOffsetMinutes * MINUTE_MS - Math.floor(now / 1000) * 1000;
    return XML_OK;
  },

  'GET System/Network/interfaces/1/ipAddress': ({ state, address }) =>
    xmlDocument('IPAddress', {
      ipVersion: 'v4',
      addressingType: state.dhcp ? 'dynamic' : 'static',
      ipAddress: address,
      subnetMask: state.subnetMask,
      DefaultGateway: { ipAddress: state.gateway },
      PrimaryDNS: { ipAddress: '0.0.0.0' },
    }),
  'PUT System/Network/interfaces/1/ipAddress'({ afterAnswer }, xml) {
    const field = rootOf(xml, 'IPAddress');
    // Looked up inside its parent, because `ipAddress` alone would find the terminal's own.
    const gateway = elementOf(field('DefaultGateway'), 'ipAddress');
    need(['static', 'dynamic'].includes(field('addressingType')), 'addressingType');
    // The first `ipAddress` in the text is taken, so the terminal's own has to stand before the
    // nested ones. It is checked for dynamic addressing as well.
    need(isValidIpv4(field('ipAddress')), 'ipAddress');
    need(isUsableMask(field('subnetMask')), 'subnetMask');
    need(isValidIpv4(gateway), 'DefaultGateway');
    const dhcp = field('addressingType') === 'dynamic';
    // Everything was checked before, so a refused request changes nothing. The old lease is
    // dropped along with the old settings.
    afterAnswer({ dhcp, lease: null, ipAddress: field('ipAddress'), subnetMask: field('subnetMask'), gateway });
    return XML_OK;
  },

  'GET Event/notification/httpHosts/1'({ state }) {
    // `subscribed` isn't sent itself; it shows as the presence of `SubscribeEvent`.
    const { subscribed, ...host } = state.eventHost;
    const SubscribeEvent = { heartbeat: 30, eventMode: 'all' };
    return xmlDocument('HttpHostNotification', {
      id: 1,
      ...host,
      httpAuthenticationMethod: 'none',
      ...(subscribed && { SubscribeEvent }),
    });
  },
  'PUT Event/notification/httpHosts/1'({ state }, xml) {
    const field = rootOf(xml, 'HttpHostNotification');
    // A missing port becomes 0, which the range check refuses.
    const portNo = Number(field('portNo'));
    need(isValidIpv4(field('ipAddress')), 'ipAddress');
    need(Number.isInteger(portNo) && portNo > 0 && portNo < 65_536, 'portNo');
    // Replaces the whole host, so texts that were left out become empty. Any content in
    // `SubscribeEvent` subscribes; without it the terminal stops delivering events.
    state.eventHost = {
      url: field('url'),
      protocolType: field('protocolType'),
      parameterFormatType: field('parameterFormatType'),
      addressingFormatType: field('addressingFormatType'),
      ipAddress: field('ipAddress'),
      portNo,
      subscribed: field('SubscribeEvent') !== '',
    };
    return XML_OK;
  },
};
