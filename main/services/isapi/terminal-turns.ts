/** A terminal serves one exchange at a time, so every client and probe of the process waits for its turn. */

export type WithTerminalTurn = <T>(key: string, job: () => Promise<T>) => Promise<T>;

export const terminalKey = (ipAddress: string, port: number): string => `${ipAddress}:${port}`;

export function createTerminalTurns(): WithTerminalTurn {
  const lastJobs = new Map<string, Promise<unknown>>();
  return (key, job) => {
    const run = (lastJobs.get(key) ?? Promise.resolve()).then(job);
    // Discovery probes whole networks, so an address without work keeps no entry.
    const forget = () => {
      if (lastJobs.get(key) === ended) lastJobs.delete(key);
    };
    const ended: Promise<void> = run.then(forget, forget);
    lastJobs.set(key, ended);
    return run;
  };
}
