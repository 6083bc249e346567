/**
 * The time limit for an answer from outside. While this process is busy or the computer sleeps, nobody hears an answer
 * that has long arrived, and an ordinary timer would fire first. Here such a spell counts as one step of the limit, and
 * what has arrived is heard before the last one ends.
 */
const STEPS = 10;

/** Calls back once the time is over, without keeping the process alive. Returns the function that cancels it. */
export function afterAnswerLimit(limitMs: number, callback: () => void): () => void {
  let stepsLeft = STEPS;
  let isCancelled = false;
  let timer: NodeJS.Timeout;
  const nextStep = () => {
    timer = setTimeout(() => {
      if (--stepsLeft > 0) return nextStep();
      // Comes after the data that is waiting.
      setImmediate(() => isCancelled || callback());
    }, limitMs / STEPS).unref();
  };
  nextStep();
  return () => {
    isCancelled = true;
    clearTimeout(timer);
  };
}
