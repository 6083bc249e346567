/** A tone says how a scan went, so that the cashier needn't look at the screen. */

interface Tone {
  hertz: number;
  volume: number;
  seconds: number;
}

function play({ hertz, volume, seconds }: Tone): void {
  if (typeof AudioContext === 'undefined') {
    console.warn('Web Audio API not supported');
    return;
  }
  const context = new AudioContext();
  const oscillator = context.createOscillator();
  const gain = context.createGain();
  oscillator.frequency.value = hertz;
  gain.gain.setValueAtTime(volume, context.currentTime);
  gain.gain.exponentialRampToValueAtTime(0.01, context.currentTime + seconds);
  oscillator.connect(gain).connect(context.destination);
  oscillator.onended = () => void context.close();
  oscillator.start();
  oscillator.stop(context.currentTime + seconds);
}

/** After the new line is painted, and after whatever else is waiting, such as the keys of the next scan. */
export const afterNextFrame = (act: () => void): void =>
  void requestAnimationFrame(() => requestIdleCallback(act, { timeout: 50 }));

const playSafely = (tone: Tone, failureText: string): void =>
  afterNextFrame(() => {
    try {
      play(tone);
    } catch (error) {
      console.error(failureText, error);
    }
  });

export const playScanSuccessBeep = (): void =>
  playSafely({ hertz: 1200, volume: 0.3, seconds: 0.1 }, 'Error playing scan sound:');

export const playScanErrorBeep = (): void =>
  playSafely({ hertz: 400, volume: 0.25, seconds: 0.15 }, 'Error playing scan error sound:');
