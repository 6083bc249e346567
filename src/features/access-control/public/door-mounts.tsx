/** What the signed-in frame keeps mounted for the door. Only the listener is part of the start script. */
import { lazy, Suspense } from 'react';
import { useAccessEventListener } from '../events/use-access-event-listener';

const AccessFeedMount = lazy(async () => ({
  default: (await import('../monitor/use-today-access-feed')).AccessFeedMount,
}));
const AccessAlertModal = lazy(async () => ({
  default: (await import('../alert/access-alert-modal')).AccessAlertModal,
}));

export function DoorMounts() {
  useAccessEventListener();
  return (
    <Suspense>
      <AccessFeedMount />
      <AccessAlertModal />
    </Suspense>
  );
}
