/** What the signed-in frame keeps mounted for the door, beside the alert. Only the listener is part of the start script. */
import { lazy, Suspense, useEffect } from 'react';
import { keepStaffPasses } from '../events/staff-passes';
import { useAccessEventListener } from '../events/use-access-event-listener';

const AccessFeedMount = lazy(async () => ({
  default: (await import('../monitor/use-today-access-feed')).AccessFeedMount,
}));
const FingerprintCaptureDialog = lazy(async () => ({
  default: (await import('../fingerprints/fingerprint-capture-dialog')).FingerprintCaptureDialog,
}));

/** Mounted also while nobody is signed in. */
export function StaffPassKeeper() {
  useEffect(keepStaffPasses, []);
  return null;
}

export function DoorMounts() {
  useAccessEventListener();
  return (
    <Suspense>
      <AccessFeedMount />
      <FingerprintCaptureDialog />
    </Suspense>
  );
}
