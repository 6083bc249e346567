/** Reacts to the main process's door events: a toast for a clean entry, the alert for all that needs a look. */
import { useEffect } from 'react';
import { onBridgeEvent } from '@/common/bridge-events';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { toast } from '@/common/ui/feedback/toast';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import type { AccessEvent, DoorCommandResult } from '@main/bridge/types/door.types';
import { accessEventStore, readServerStatus } from './access-event-store';
import { AccessGrantedToast } from './access-granted-toast';

function warnOfFailedDoor({ success, errorCode, deviceId }: DoorCommandResult) {
  if (success) return;
  toast.warning('La puerta no respondió', {
    id: `door-failed:${deviceId}`,
    description:
      errorCode === 'DEVICE_OFFLINE'
        ? 'El terminal no contestó a tiempo. Verifica su red o abre manualmente.'
        : 'No se pudo comandar el torniquete. Abre manualmente si es necesario.',
    duration: 6000,
  });
}

const ENTRY_TOASTS_AT_ONCE = 4;

/**
 * A terminal that was cut off delivers hundreds of entries in seconds. Beyond the toasts that can be seen, an entry
 * takes the place of the oldest one: a pile of hidden toasts would stall the window.
 */
function createEntryToasts() {
  let shownIds: string[] = [];
  return (event: AccessEvent, zona: string) => {
    const id = (shownIds.length >= ENTRY_TOASTS_AT_ONCE && shownIds.shift()) || crypto.randomUUID();
    shownIds.push(id);
    toast.success(<AccessGrantedToast event={event} zona={zona} />, {
      id,
      duration: 5000,
      onDismiss: () => (shownIds = shownIds.filter((shown) => shown !== id)),
    });
  };
}

export function useAccessEventListener(): void {
  const zone = useLatestRef(useGymTimeZone());

  useEffect(() => {
    const { addEvent, openAlertModal, closeAlertModal } = accessEventStore.getState();
    const showEntryToast = createEntryToasts();
    const stopEntries = onBridgeEvent('access-control:member-accessed', ({ event }) => {
      addEvent(event);
      if (event.hasAlerts || !event.accessGranted || event.employeeInfo) openAlertModal();
      else showEntryToast(event, zone.current);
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
