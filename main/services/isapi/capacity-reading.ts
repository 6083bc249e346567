/** How full a terminal is. Only the count of persons is required; the other figures may be unknown. */
import type { TerminalCapacity } from '@main/bridge/types/terminals.types';
import { IsapiError } from './isapi-errors';
import type { IsapiTransport } from './isapi-transport';

/** By `terminalKey`. A terminal's maxima never change, so they are read once for the process. */
export type CapacityMaximaCache = Map<string, Pick<TerminalCapacity, 'maxPersons' | 'maxFingerprints'>>;

const read = <Body>({ request }: IsapiTransport, path: string) =>
  request<Partial<Body> | null>('GET', `/ISAPI/AccessControl/${path}?format=json`);

async function countPersons(transport: IsapiTransport): Promise<number> {
  const answer = await read<{ UserInfoCount: { userNumber?: number } }>(transport, 'UserInfo/Count').catch(
    (failure: unknown) => {
      const { code, message } = transport.mapError(failure);
      throw new IsapiError(code, message);
    },
  );
  const count = Number(answer?.UserInfoCount?.userNumber ?? NaN);
  if (Number.isFinite(count) && count >= 0) return count;
  throw new IsapiError('UNKNOWN_ERROR', 'el terminal no dijo cuántas personas tiene');
}

async function leerMaximo(transport: IsapiTransport, key: 'UserInfo' | 'FingerPrintCfg'): Promise<number | null> {
  const answer = await read<Record<string, { maxRecordNum?: number }>>(transport, `${key}/capabilities`).catch(
    () => null,
  );
  const maximum = Number(answer?.[key]?.maxRecordNum);
  return maximum > 0 ? maximum : null;
}

async function countFingerprints(transport: IsapiTransport): Promise<number | null> {
  type Counts = { FingerPrintCountList: ({ numberOfFP?: number } | null)[] };
  const list = (await read<Counts>(transport, 'FingerPrint/Count').catch(() => null))?.FingerPrintCountList;
  if (!Array.isArray(list) || list.length === 0) return null;
  return list.reduce((sum, item) => sum + (Number(item?.numberOfFP) || 0), 0);
}

export async function getCapacity(transport: IsapiTransport, cache: CapacityMaximaCache): Promise<TerminalCapacity> {
  const currentPersons = await countPersons(transport);
  const maxima = cache.get(transport.key) ?? {
    maxPersons: await leerMaximo(transport, 'UserInfo'),
    maxFingerprints: await leerMaximo(transport, 'FingerPrintCfg'),
  };
  if (maxima.maxPersons !== null) cache.set(transport.key, maxima);
  return { ...maxima, currentPersons, currentFingerprints: await countFingerprints(transport) };
}
