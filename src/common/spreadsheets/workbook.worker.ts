/** The only place that loads the spreadsheet library. A large workbook takes seconds, which the window must not feel. */
import { errorMessageOr } from '@main/bridge/envelope';
import { buildWorkbook } from './build-workbook';
import { parseSheet } from './parse-sheet';

const jobs = { buildWorkbook, parseSheet };
export type WorkbookJobs = typeof jobs;

addEventListener('message', ({ data: { job, args } }: MessageEvent<{ job: keyof WorkbookJobs; args: never[] }>) => {
  try {
    postMessage({ result: (jobs[job] as (...given: never[]) => unknown)(...args) });
  } catch (error) {
    postMessage({ failure: errorMessageOr(error, String(error)) });
  }
});
