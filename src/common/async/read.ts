/** The one result shape of every read hook, which `DataView` and the data table take. A `useQuery` result fits it too. */
import { type EnvelopeError, errorResult, okResult, type ResultEnvelope } from '@main/bridge/envelope';

export interface Read<T> {
  /** Undefined until the read has answered and after it failed: a failure never looks like an empty list or a zero. */
  data: T | undefined;
  /** Its message is for the user. */
  error: { message: string } | null;
  /** The first answer is on its way. False for a disabled read. */
  isLoading: boolean;
  /** Also while `data` is read again. */
  isFetching: boolean;
  refetch: () => unknown;
}

export const READ_FAILED_TEXT = 'Ocurrió un error al leer la información. Revisa la conexión e inténtalo de nuevo.';

/** A failure whose message is written for the user. Any other error of a local read shows as `READ_FAILED_TEXT`. */
export class ReadError extends Error {}

/** The same read with its data converted. Call it in `useMemo` when the conversion is costly. */
export const mapRead = <From, To>(read: Read<From>, convert: (data: From) => To): Read<To> => ({
  data: read.data === undefined ? undefined : convert(read.data),
  error: read.error,
  isLoading: read.isLoading,
  isFetching: read.isFetching,
  refetch: read.refetch,
});

/** Several reads as one: it has data when all have, and fails when one does. */
export function combineReads<Data extends object>(reads: { [Name in keyof Data]: Read<Data[Name]> }): Read<Data> {
  const entries = Object.entries<Read<unknown>>(reads);
  const all = entries.map(([, read]) => read);
  const isComplete = all.every(({ data }) => data !== undefined);
  return {
    data: isComplete ? (Object.fromEntries(entries.map(([name, { data }]) => [name, data])) as Data) : undefined,
    error: all.find(({ error }) => error)?.error ?? null,
    isLoading: all.some(({ isLoading }) => isLoading),
    isFetching: all.some(({ isFetching }) => isFetching),
    refetch: () => Promise.all(all.map(({ refetch }) => refetch())),
  };
}

/** The database explains itself in English and in its own terms. */
const forUser = (error: EnvelopeError) => (error.code === 'DB_ERROR' ? { ...error, message: READ_FAILED_TEXT } : error);

/** For a query whose data is an envelope: a failure in it becomes the read's `error`. */
export function unwrapRead<T>(read: Read<ResultEnvelope<T>>): Read<T> {
  const { data: envelope, error, isLoading, isFetching, refetch } = read;
  return {
    data: envelope?.success ? envelope.data : undefined,
    error: envelope?.success === false ? forUser(envelope.error) : error,
    isLoading,
    isFetching,
    refetch,
  };
}

/** The reverse, for a hook whose data must be an envelope. */
export function wrapRead<T>(read: Read<T>): Read<ResultEnvelope<T, null>> {
  const wrapped = mapRead(read, okResult);
  return read.error ? { ...wrapped, data: { ...errorResult('DB_ERROR', read.error.message), data: null } } : wrapped;
}
