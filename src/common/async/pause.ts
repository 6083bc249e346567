export const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));

/** Lets the window draw and answer in between. Timers that follow one another would wait 4 ms each. */
export const nextTask = () =>
  new Promise<void>((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
