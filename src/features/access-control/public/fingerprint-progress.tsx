/** The parts of a guided capture that the capture dialog and the set-up wizard share. */
import { ArrowUpFromLine, CircleCheck, CircleX, Fingerprint } from 'lucide-react';
import { ProgressBar } from '@/common/ui/feedback/progress-bar';
import type { FingerprintEnrollmentState, FingerprintServiceStatus } from '@main/bridge/types/fingerprint.types';
import type { FingerprintCapture } from './use-fingerprint-capture';

/**
 * The first two and the last are settled before the reader itself is looked at; 'no-reader' and
 * 'ready' need a running service that has reported on the device.
 */
export type ReaderSituation = 'unsupported' | 'service-down' | 'no-reader' | 'ready' | 'checking';

/**
 * The order of the checks matters: each later answer means something only once the earlier ones
 * are ruled out. A running service whose `deviceConnected` is still null gives 'checking', not
 * 'no-reader', so a missing reader is reported only on an explicit false.
 */
export function readerSituation(status: FingerprintServiceStatus | null): ReaderSituation {
  if (!status) return 'checking';
  if (status.unsupportedPlatform) return 'unsupported';
  if (!status.isRunning) return 'service-down';
  if (status.deviceConnected === null) return 'checking';
  return status.deviceConnected ? 'ready' : 'no-reader';
}

interface FingerprintStatusIconProps {
  captureOk: boolean;
  enrollmentState: FingerprintEnrollmentState;
  isEnrolling: boolean;
}

export function FingerprintStatusIcon({ captureOk, enrollmentState, isEnrolling }: FingerprintStatusIconProps) {
  // The first match wins, so `captureOk` shows the tick even while the state says 'ERROR'.
  // `isEnrolling` matters only in the last case, where it makes the fingerprint pulse.
  const [Icon, look] =
    captureOk || enrollmentState === 'COMPLETE'
      ? [CircleCheck, 'text-success']
      : enrollmentState === 'ERROR'
        ? [CircleX, 'text-danger']
        : enrollmentState === 'LIFT_FINGER'
          ? [ArrowUpFromLine, 'text-warning motion-safe:animate-bounce']
          : [Fingerprint, isEnrolling ? 'text-accent-tone motion-safe:animate-pulse' : 'text-secondary'];
  return <Icon aria-hidden strokeWidth={1.5} className={`size-14 ${look}`} />;
}

/** The bar counts the touches that are finished. */
export function TouchProgress({
  isEnrolling,
  captureCount,
  totalCaptures,
}: Pick<FingerprintCapture, 'isEnrolling' | 'captureCount' | 'totalCaptures'>) {
  // `captureCount` is the touch under way, so the bar runs one behind the text: with 3 of 4 it
  // reads "Captura 3 de 4" at (3 - 1) / 4 = 50 %. A total of 0 gives an empty bar instead of a
  // division by zero.
  if (!isEnrolling || captureCount <= 0) return null;
  const text = `Captura ${captureCount} de ${totalCaptures}`;
  return (
    <div className="flex w-56 flex-col gap-1.5">
      <p className="text-sm text-secondary">{text}</p>
      <ProgressBar aria-label={text} value={totalCaptures > 0 ? ((captureCount - 1) / totalCaptures) * 100 : 0} />
    </div>
  );
}
