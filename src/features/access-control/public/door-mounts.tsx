/** What the signed-in frame keeps mounted for the door, beside the alert. Only the listener is part of the start script. */
import { lazy, Suspense } from 'react';
import { useAccessEventListener } from '../events/use-access-event-listener';

const AccessFeedMount = lazy(async () => ({
  default: (await import('../monitor/use-today-access-feed')).AccessFeedMount,
}));
const FingerprintCaptureDialog = lazy(async () => ({
  default: (await import('../fingerprints/fingerprint-capture-dialog')).FingerprintCaptureDialog,
}));

export function DoorMounts() {
  useAccessEventListener();
  return (
    <Suspense>
      <AccessFeedMount />
      <FingerprintCaptureDialog />
    </Suspense>
  );
}
