import { useEffect, useRef, useState } from 'react';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { type AnnouncementScope, guardAnnouncement } from '@/common/rules/notices/announcement-guard';
import { toast } from '@/common/ui/feedback/toast';
import { useSendAnnouncementMutation } from './use-announcement-mutations';
import { useAnnouncementWindow } from './use-announcement-window';

export interface NoticeText {
  title: string;
  body: string;
}

/** Sends one notice through the member app. All attempts of the component that calls it are the same notice. */
export function useNoticeSender(scope: AnnouncementScope, text: NoticeText, onSent: () => void) {
  const [announcementId] = useState(() => crypto.randomUUID());
  const sending = useSendAnnouncementMutation();
  const window = useAnnouncementWindow();
  const timeZone = useGymTimeZone();
  const minute = useClockTick(60_000);
  // Only the server knows what every desk has sent, so the quota is left to it.
  const guardAt = (now: number) => guardAnnouncement({ ...text, now, scope, previousSends: [], window, timeZone });

  // A late answer must not close a dialog that was opened again for another notice.
  const isMounted = useRef(false);
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);

  function send(userIds: readonly string[], { title, body } = text) {
    const guard = guardAt(Date.now());
    if (!guard.ok) return void toast.error(guard.message);
    sending.mutateAsync({ announcementId, title, body, audience: 'member', userIds }).then(
      () => isMounted.current && onSent(),
      // The mutation has shown the failure.
      () => {},
    );
  }

  return { guard: guardAt(minute), send, isSending: sending.isPending };
}
