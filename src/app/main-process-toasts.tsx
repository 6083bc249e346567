/** Shows what the main process has to say as a notice. */
import { useEffect } from 'react';
import { onBridgeEvent } from '@/common/bridge-events';
import { toast } from '@/common/ui/feedback/toast';

const KINDS = { error: toast.error, warning: toast.warning, info: toast.info };

export function MainProcessToasts() {
  useEffect(
    () => onBridgeEvent('notifications:show-toast', ({ type, message }) => (KINDS[type] ?? toast)(message)),
    [],
  );
  return null;
}
