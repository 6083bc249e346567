import type { WorkbookJobs } from './workbook.worker';

/** Far beyond what the largest list takes on a slow computer. */
const LIMIT_MS = 120_000;

/**
 * Each job gets a worker of its own, so that the workbook's memory is released with it. A worker that runs out of memory
 * ends without an event, so only the time limit ends its job.
 */
export function runWorkbookJob<Job extends keyof WorkbookJobs>(job: Job, ...args: Parameters<WorkbookJobs[Job]>) {
  const worker = new Worker(new URL('./workbook.worker.ts', import.meta.url), { type: 'module' });
  let timer: ReturnType<typeof setTimeout>;
  return new Promise<ReturnType<WorkbookJobs[Job]>>((resolve, reject) => {
    worker.addEventListener('message', ({ data }) =>
      'failure' in data ? reject(new Error(data.failure)) : resolve(data.result),
    );
    worker.addEventListener('error', () => reject(new Error('no se pudo cargar el módulo de hojas de cálculo')));
    const tooLate = 'tarda demasiado en leerse. Copia sólo la lista a un libro nuevo y vuelve a subirla';
    timer = setTimeout(() => reject(new Error(tooLate)), LIMIT_MS);
    worker.postMessage({ job, args });
  }).finally(() => {
    clearTimeout(timer);
    worker.terminate();
  });
}
