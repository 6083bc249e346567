/** What the last measurements of this computer's clock have shown. */
import { useEffect, useState } from 'react';
import { API_CLIENT_DEFAULTS } from '@/common/session/session';
import { measureClockSkewOrCertificate, type ClockMeasurement } from './measure-clock-skew';
import { startClockCheck } from './start-clock-check';

/** A failed measurement leaves the last known skew. */
export function useClockCheck(apiBase = API_CLIENT_DEFAULTS.baseUrl): ClockMeasurement {
  const [desfaseMs, setSkew] = useState<number | null>(null);
  const [certificadoFueraDeFecha, setOutOfDate] = useState(false);

  // The stop function that startClockCheck returns serves as the cleanup, so another apiBase ends
  // the old check before the new one starts.
  useEffect(
    () =>
      startClockCheck({
        medir: async (signal) => {
          const measured = await measureClockSkewOrCertificate(apiBase, signal);
          // Set here because alMedir hears only of a measured skew, and with this certificate
          // failure the skew is null. A measurement that was cut off must not change it.
          if (!signal.aborted) setOutOfDate(measured.certificadoFueraDeFecha);
          return measured.desfaseMs;
        },
        alMedir: setSkew,
        eventos: window,
      }),
    [apiBase],
  );
  return { desfaseMs, certificadoFueraDeFecha };
}
