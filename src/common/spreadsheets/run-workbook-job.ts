import type { WorkbookJobs } from './workbook.worker';

/** Each job gets a worker of its own, so that the workbook's memory is released with it. */
export function runWorkbookJob<Job extends keyof WorkbookJobs>(job: Job, ...args: Parameters<WorkbookJobs[Job]>) {
  const worker = new Worker(new URL('./workbook.worker.ts', import.meta.url), { type: 'module' });
  return new Promise<ReturnType<WorkbookJobs[Job]>>((resolve, reject) => {
    worker.addEventListener('message', ({ data }) =>
      'failure' in data ? reject(new Error(data.failure)) : resolve(data.result),
    );
    worker.addEventListener('error', () => reject(new Error('no se pudo cargar el módulo de hojas de cálculo')));
    worker.postMessage({ job, args });
  }).finally(() => worker.terminate());
}
