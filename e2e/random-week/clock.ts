/** One clock for the backend and all desks, which the test can move on. */
import { onTestFinished, vi } from 'vitest';

export type PassTime = (milliseconds: number) => void;

export function takeOverClock(): PassTime {
  const RealDate = Date;
  let ahead = 0;
  const now = () => RealDate.now() + ahead;
  vi.stubGlobal(
    'Date',
    class extends RealDate {
      constructor(...given: [number?]) {
        super(given.length > 0 ? given[0]! : now());
      }
      static override now = now;
    },
  );
  onTestFinished(() => void vi.unstubAllGlobals());
  // Screens that wait some seconds for an upload give up ten times sooner.
  const elapsed = performance.now.bind(performance);
  vi.spyOn(performance, 'now').mockImplementation(() => elapsed() * 10);
  return (milliseconds) => void (ahead += milliseconds);
}
