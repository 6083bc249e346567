/** Turns errors into reports and posts them to the error-reporting service. Free of browser and Node: both use it. */
import { countOrNull, type ReplicaFailureReport } from './replica-failure';
import { scrubReport } from './scrub-report';

export interface ClientOptions {
  dsn: string;
  entorno: string;
  version: string;
}

/** What tells one process's reports from the other's. */
export interface ReportingProcess {
  proceso: string;
  platform: 'node' | 'javascript';
  contexts?: Record<string, Record<string, unknown>>;
  /** The route on screen. */
  transaction?: () => string;
}

export type CaptureReplicaFailure = (failure: ReplicaFailureReport) => void;

export interface ReportClient {
  /** `origin` says how the error was caught. */
  captureUncaught(error: unknown, origin: string): void;
  captureReplicaFailure: CaptureReplicaFailure;
}

const ADDRESS = /^https:\/\/([A-Za-z0-9]+)@([^\s<>"'@]+)\/(\d+)$/;

export const isReportingAddress = (address: string): boolean => ADDRESS.test(address);

const CLIENT = { name: 'nubo-desk.reports', version: '1.0.0' };

function reportsAddress(dsn: string): string {
  const [, key, host, project] = ADDRESS.exec(dsn)!;
  return `https://${host}/api/${project}/envelope/?sentry_version=7&sentry_key=${key}&sentry_client=${CLIENT.name}%2F${CLIENT.version}`;
}

/** The calls of an error's stack, the outermost first, as the service wants them. */
export function stackFrames(error: Error): Record<string, unknown>[] {
  const stack = typeof error.stack === 'string' ? error.stack : '';
  // The message stands in front of the calls, and a line of it could look like one.
  const calls = stack.slice(Math.max(0, stack.indexOf(error.message)) + error.message.length);
  return calls
    .split('\n')
    .flatMap((line) => {
      const [, name, filename, row, column] = /^\s+at (?:(?:async )?(.*?) \()?(.+?):(\d+):(\d+)\)?$/.exec(line) ?? [];
      // A call from evaluated code names its file inside a longer text, where a user's folder would go unnoticed.
      if (!filename || line.includes('eval at ')) return [];
      const in_app = !/^node:|[\\/]node_modules[\\/]/.test(filename);
      return [{ function: name, filename, lineno: Number(row), colno: Number(column), in_app }];
    })
    .reverse();
}

export function createReportClient(
  { dsn, entorno, version }: ClientOptions,
  { proceso, platform, contexts, transaction }: ReportingProcess,
): ReportClient {
  const address = reportsAddress(dsn);
  let lastException = '';
  let quietUntil = 0;

  async function post(event: Record<string, unknown>): Promise<void> {
    const report = scrubReport(event);
    const exception = JSON.stringify(report?.exception);
    // A timer that fails at every tick would send the same report for hours.
    if (!report || exception === lastException || Date.now() < quietUntil) return;
    lastException = exception;
    const lines = [{ event_id: report.event_id, sent_at: new Date().toISOString() }, { type: 'event' }, report];
    const answer = await fetch(address, {
      method: 'POST',
      body: lines.map((line) => JSON.stringify(line)).join('\n'),
      credentials: 'omit',
      referrerPolicy: 'no-referrer',
      signal: AbortSignal.timeout(10_000),
    });
    if (answer.status === 429) quietUntil = Date.now() + (Number(answer.headers.get('retry-after')) || 60) * 1000;
  }

  function capture(
    error: unknown,
    mechanism: object,
    more: { tags?: object; contexts?: object; fingerprint?: string[] },
  ) {
    const known = error instanceof Error ? error : null;
    post({
      event_id: crypto.randomUUID().replaceAll('-', ''),
      timestamp: Date.now() / 1000,
      platform,
      level: 'error',
      environment: entorno,
      release: `nubo-desk@${version}`,
      sdk: { ...CLIENT, settings: { infer_ip: 'never' } },
      transaction: transaction?.(),
      fingerprint: more.fingerprint,
      tags: { proceso, ...more.tags },
      contexts: { ...contexts, ...more.contexts },
      exception: {
        values: [{ type: known?.name, mechanism, stacktrace: { frames: known ? stackFrames(known) : [] } }],
      },
    }).catch(() => undefined);
  }

  return {
    captureUncaught: (error, origin) => capture(error, { type: origin, handled: false }, {}),
    captureReplicaFailure({ codigo, psCrudPendientes }) {
      const error = new Error(codigo);
      error.name = `FalloDeReplica[${codigo}]`;
      capture(
        error,
        { type: 'generic', handled: true },
        {
          tags: { codigo },
          contexts: { fallo_replica: { codigo, ps_crud_pendientes: countOrNull(psCrudPendientes) } },
          fingerprint: ['fallo-de-replica', codigo],
        },
      );
    },
  };
}
