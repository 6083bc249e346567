/** Shows what the main process has to say as a notice. */
import { useEffect } from 'react';
import { toast } from '@/common/ui/feedback/toast';
import type { ChannelListener, Events } from '@main/bridge/contract';

const KINDS = { error: toast.error, warning: toast.warning, info: toast.info };

export function MainProcessToasts() {
  useEffect(() => {
    const channels = window.rawChannelBridge;
    const show: ChannelListener<[Events['notifications:show-toast']]> = (_, { type, message }) =>
      (KINDS[type] ?? toast)(message);
    channels?.on('notifications:show-toast', show);
    return () => channels?.off('notifications:show-toast', show);
  }, []);
  return null;
}
