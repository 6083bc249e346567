/**
 * Decides what of an error report may leave the computer. A report is built anew from the fields allowed here, never
 * filtered: a field that nobody thought of stays behind. Messages are never sent, because they carry members' data.
 */
import { countOrNull, isReplicaHealthCode } from './replica-failure';

type Fields = Record<string, unknown>;

const fieldsOf = (value: unknown): Fields => (typeof value === 'object' && value !== null ? (value as Fields) : {});

const shortText = (value: unknown, most = 200): string | undefined =>
  typeof value === 'string' && value.length <= most ? value : undefined;

const plainValue = (value: unknown) =>
  typeof value === 'number' || typeof value === 'boolean' ? value : shortText(value);

const matching = (pattern: RegExp) => (value: unknown) =>
  typeof value === 'string' && pattern.test(value) ? value : undefined;

/** The members named in `keys` that `allow` lets through. */
function pick(from: Fields, keys: readonly string[], allow: (value: unknown) => unknown): Fields {
  const kept = keys.map((key) => [key, Object.hasOwn(from, key) ? allow(from[key]) : undefined] as const);
  return Object.fromEntries(kept.filter(([, value]) => value !== undefined));
}

/** A query or a fragment may carry secrets: neither is ever reported or written to the log. */
export const withoutQuery = (address: string) => address.replace(/[?#].*$/s, '');

/** A path or address without its query and without the name of the computer's user. */
export function scrubPath(value: unknown): string | undefined {
  const path = shortText(value, 500);
  return (
    path &&
    withoutQuery(path).replace(
      /^(file:\/{2,3})?(?:[a-z]:)?[\\/](?:users|home)[\\/][^\\/]+/i,
      (_, file = '') => `${file}~`,
    )
  );
}

/** A route in which everything but fixed words became ":id". */
export function scrubTransaction(name: string): string {
  const [, method = '', route = ''] = /^([A-Z]+ )?(.*)$/s.exec(name) ?? [];
  const segments = withoutQuery(route).split('/');
  const isFixed = (segment: string) => /^(\.?[a-z]+([-_.][a-z]+)*|v\d+|:[A-Za-z]\w*)?$/.test(segment);
  return method + segments.map((segment) => (isFixed(segment) ? segment : ':id')).join('/');
}

function scrubFrame(frame: unknown): Fields {
  const from = fieldsOf(frame);
  return {
    ...pick(from, ['filename', 'abs_path'], scrubPath),
    ...pick(from, ['module', 'function'], (value) => shortText(value)),
    ...pick(from, ['lineno', 'colno'], (value) => (typeof value === 'number' ? value : undefined)),
    ...pick(from, ['in_app'], (value) => (typeof value === 'boolean' ? value : undefined)),
  };
}

function scrubException(exception: unknown): Fields {
  const from = fieldsOf(exception);
  const { mechanism, stacktrace } = from;
  const frames = fieldsOf(stacktrace).frames;
  return {
    type: matching(/^[\w$.:[\]-]{1,120}$/)(from.type) ?? 'Error',
    ...pick(from, ['module'], (value) => shortText(value)),
    ...(mechanism ? { mechanism: pick(fieldsOf(mechanism), MECHANISM, plainValue) } : {}),
    ...(Array.isArray(frames) ? { stacktrace: { frames: frames.map(scrubFrame) } } : {}),
  };
}

const MECHANISM = ['type', 'handled', 'synthetic', 'exception_id', 'parent_id', 'is_exception_group', 'source'];

function scrubContexts(contexts: Fields): Fields {
  const kept = pick(contexts, ['os', 'runtime', 'browser', 'app'], (context) =>
    pick(fieldsOf(context), Object.keys(fieldsOf(context)), plainValue),
  );
  const { codigo, ps_crud_pendientes } = fieldsOf(contexts.fallo_replica);
  if (isReplicaHealthCode(codigo)) {
    kept.fallo_replica = { codigo, ps_crud_pendientes: countOrNull(ps_crud_pendientes) };
  }
  return kept;
}

function scrubTags(tags: Fields): Fields {
  const shortWord = matching(/^[\w.:\-[\]]{1,80}$/);
  return {
    ...pick(tags, ['codigo'], (value) => (isReplicaHealthCode(value) ? value : undefined)),
    ...pick(tags, ['proceso', 'event.origin', 'event.process', 'event.environment'], shortWord),
  };
}

/** Null when the event can't be rebuilt; it is not sent then. */
export function scrubReport(event: unknown): Fields | null {
  try {
    const from = fieldsOf(event);
    const { exception, fingerprint, transaction } = from;
    const exceptions = fieldsOf(exception).values;
    return {
      ...pick(from, ['event_id', 'timestamp', 'platform', 'level', 'environment'], (value) => value),
      ...pick(from, ['release', 'dist', 'sdk', 'debug_meta'], (value) => value),
      ...(Array.isArray(fingerprint)
        ? { fingerprint: fingerprint.filter((part) => shortText(part, 120) !== undefined) }
        : {}),
      ...(typeof transaction === 'string' ? { transaction: scrubTransaction(transaction) } : {}),
      contexts: scrubContexts(fieldsOf(from.contexts)),
      tags: scrubTags(fieldsOf(from.tags)),
      ...(Array.isArray(exceptions) ? { exception: { values: exceptions.map(scrubException) } } : {}),
    };
  } catch {
    return null;
  }
}
