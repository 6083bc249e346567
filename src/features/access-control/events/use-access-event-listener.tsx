/** Reacts to the main process's door events: a toast for a clean entry, the alert for all that needs a look. */
import { useEffect } from 'react';
import { onBridgeEvent } from '@/common/bridge-events';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { needsAttention } from '@/common/rules/access/needs-attention';
import { toast } from '@/common/ui/feedback/toast';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import type { DoorCommandResult } from '@main/bridge/types/door.types';
import { accessEventStore, readServerStatus } from './access-event-store';
import { AccessGrantedToast } from './access-granted-toast';

function warnOfFailedDoor({ success, errorCode, deviceId }: DoorCommandResult) {
  if (success) return;
  // The id carries the deviceId, so the notices of two terminals stay apart.
  toast.warning('La puerta no respondió', {
    id: `door-failed:${deviceId}`,
    description:
      errorCode === 'DEVICE_OFFLINE'
        ? 'El terminal no contestó a tiempo. Verifica su red o abre manualmente.'
        : 'No se pudo comandar el torniquete. Abre manualmente si es necesario.',
    duration: 6000,
  });
}

export function useAccessEventListener(): void {
  // The handler reads the zone from the ref when an event comes, so a changed time zone reaches
  // the next toast without subscribing again.
  const zone = useLatestRef(useGymTimeZone());

  useEffect(() => {
    const { addEvent, openAlertModal, closeAlertModal } = accessEventStore.getState();
    const stopEntries = onBridgeEvent('access-control:member-accessed', ({ event }) => {
      // This must come before openAlertModal. addEvent looks at whether the alert is open to
      // decide if the event shown was displaced, and `currentEvent` outlives the alert. Opened
      // first, the alert would list an entry that was closed long ago among its pending notices.
      addEvent(event);
      // While a staff member's attendance is being registered, addEvent leaves the store as it is,
      // but a clean entry still gets its toast from here.
      if (needsAttention(event)) openAlertModal();
      else toast.success(<AccessGrantedToast event={event} zona={zone.current} />, { duration: 5000 });
    });
    const stopDoorResults = onBridgeEvent('access-control:door-command-result', warnOfFailedDoor);
    void readServerStatus();
    return () => {
      stopEntries();
      stopDoorResults();
      // The next user may have no right to the amounts in it.
      closeAlertModal();
    };
  }, [zone]);
}
