/** A terminal's event host, clock and network address. These documents exist only as XML. */
import { zoneOffsetMinutes } from '@/common/days/time-zones';
import type { DeviceTime, EventHostConfig, NetworkConfig } from '@main/bridge/types/terminal-settings.types';
import type { GymClock } from '@main/shell/gym-clock';
import { wasDropped } from './http-exchange';
import { IsapiError } from './isapi-errors';
import type { IsapiTransport } from './isapi-transport';
import { posixZoneText, zoneAbbreviation } from './posix-tz.util';
import { localIsoWithOffset } from './terminal-time';
import { gatewayField, replaceGatewayField, replaceXmlFields, xmlFields } from './xml-fields';

const EVENT_HOST = { path: '/ISAPI/Event/notification/httpHosts/1', root: 'HttpHostNotification', name: 'httpHosts' };
const NETWORK = { path: '/ISAPI/System/Network/interfaces/1/ipAddress', root: 'IPAddress', name: 'ipAddress' };
const TIME_PATH = '/ISAPI/System/time';
const XML_NAMESPACE = 'http://www.isapi.org/ver20/XMLSchema';

/** A computer with a flat clock battery starts years back, and a terminal set to such a day refuses everyone. */
const EARLIEST_PLAUSIBLE_TIME = Date.UTC(2020, 0, 1);

type SettingsDocument = typeof EVENT_HOST;

const isDocument = (answer: unknown, { root }: SettingsDocument): answer is string =>
  typeof answer === 'string' && answer.includes(root);

export function settingsOperations(transport: IsapiTransport, gymClock: Pick<GymClock, 'gymTimeZone'>) {
  const { deviceId, clock, auditLog, request, reported } = transport;
  const get = (path: string) => request('GET', path, { bodyKind: 'xml' });
  const put = (path: string, body: string | (() => string)) => request('PUT', path, { body, bodyKind: 'xml' });
  /** Sent once: by then, another new terminal may answer at the address that this one has left. */
  const putAndLeave = (path: string, body: string) =>
    request('PUT', path, { body, bodyKind: 'xml', isFinal: wasDropped }).catch((failure) => {
      if (!wasDropped(failure)) throw failure;
    });

  const reportAs = (action: string) => (failure: unknown) => {
    throw reported(failure, action, { deviceId });
  };

  /** The whole document goes back: a terminal that gets an event host without its subscription stops sending events. */
  async function rewrite(
    document: SettingsDocument,
    change: (text: string) => string,
    write: (path: string, body: string) => Promise<unknown> = put,
  ): Promise<void> {
    const current = await get(document.path);
    if (!isDocument(current, document)) throw new Error(`INVALID_REQUEST: unexpected ${document.name} response`);
    await write(document.path, change(current));
  }

  /**
   * The time is read as it is sent: other requests may go first, and a slow terminal takes seconds to ask for the
   * password. `timeZone` comes from `posixZoneText`.
   */
  async function setDeviceTime(localTimeNow: () => string, timeZone: string): Promise<void> {
    auditLog('ISAPI_SET_TIME_START', { deviceId, localTime: localTimeNow(), timeZone });
    let localTime = '';
    const document = () => {
      localTime = localTimeNow();
      const fields = `<timeMode>manual</timeMode><localTime>${localTime}</localTime><timeZone>${timeZone}</timeZone>`;
      return `<Time version="2.0" xmlns="${XML_NAMESPACE}">${fields}</Time>`;
    };
    await put(TIME_PATH, document).catch(reportAs('ISAPI_SET_TIME_ERROR'));
    auditLog('ISAPI_SET_TIME_SUCCESS', { deviceId, localTime, timeZone });
  }

  return {
    async getEventHostConfig(): Promise<EventHostConfig | null> {
      const answer = await get(EVENT_HOST.path).catch(reportAs('ISAPI_GET_EVENT_HOST_ERROR'));
      if (!isDocument(answer, EVENT_HOST)) return null;
      const fields = xmlFields(answer, ['ipAddress', 'portNo', 'url', 'protocolType', 'parameterFormatType']);
      return { ...fields, portNo: Number(fields.portNo) || 0, protocolType: fields.protocolType || 'HTTP' };
    },

    async setEventHostConfig({ url, ipAddress, portNo }: Pick<EventHostConfig, 'url' | 'ipAddress' | 'portNo'>) {
      auditLog('ISAPI_SET_EVENT_HOST_START', { deviceId, url, ipAddress, portNo });
      await rewrite(EVENT_HOST, (text) =>
        replaceXmlFields(text, {
          url,
          protocolType: 'HTTP',
          parameterFormatType: 'JSON',
          addressingFormatType: 'ipaddress',
          ipAddress,
          portNo: String(portNo),
        }),
      ).catch(reportAs('ISAPI_SET_EVENT_HOST_ERROR'));
      auditLog('ISAPI_SET_EVENT_HOST_SUCCESS', { deviceId, url, ipAddress, portNo });
    },

    async getDeviceTime(): Promise<DeviceTime> {
      const answer = await get(TIME_PATH).catch(reportAs('ISAPI_GET_TIME_ERROR'));
      return xmlFields(answer, ['timeMode', 'localTime', 'timeZone']);
    },

    setDeviceTime,

    /** In the gym's zone, not the computer's: the terminal judges windows that are written in the gym's wall time. */
    async syncDeviceTimeWithSystem(now: Date | number = clock.now()): Promise<void> {
      const startedAt = clock.now();
      const instant = Number(now);
      if (!(instant >= EARLIEST_PLAUSIBLE_TIME)) {
        const time = Number.isNaN(instant) ? 'inválida' : new Date(instant).toISOString();
        throw new IsapiError(
          'PC_CLOCK_IMPLAUSIBLE',
          `la hora de esta PC (${time}) es anterior a 2020; corrige la fecha de Windows antes de fijársela al terminal`,
        );
      }
      const zone = await gymClock.gymTimeZone();
      const zoneText = posixZoneText(zoneOffsetMinutes(instant, zone), zoneAbbreviation(instant, zone));
      await setDeviceTime(() => localIsoWithOffset(instant + clock.now() - startedAt, zone), zoneText);
    },

    async getNetworkConfig(): Promise<NetworkConfig> {
      const answer = await get(NETWORK.path).catch(reportAs('ISAPI_GET_NETWORK_ERROR'));
      const fields = xmlFields(answer, ['ipAddress', 'subnetMask', 'addressingType']);
      const gateway = typeof answer === 'string' ? gatewayField(answer) : null;
      return { ...fields, gateway, addressingType: fields.addressingType || 'static' };
    },

    /**
     * Afterwards the terminal answers only at the new address, and its answer to this may be lost. The caller must find
     * it there before trusting this.
     */
    async setNetworkConfig(config: { ipAddress: string; subnetMask: string; gateway?: string | null }) {
      const { ipAddress, subnetMask, gateway } = config;
      auditLog('ISAPI_SET_NETWORK_START', { deviceId, currentIp: transport.ipAddress, ipAddress, subnetMask, gateway });
      const change = (text: string) => {
        const changed = replaceXmlFields(text, { addressingType: 'static', ipAddress, subnetMask });
        return gateway ? replaceGatewayField(changed, gateway) : changed;
      };
      await rewrite(NETWORK, change, putAndLeave).catch(reportAs('ISAPI_SET_NETWORK_ERROR'));
      auditLog('ISAPI_SET_NETWORK_SUCCESS', { deviceId, newIp: ipAddress });
    },
  };
}
