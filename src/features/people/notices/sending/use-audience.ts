/*
 * Turns a list of users into one string, the question, and asks the server whenever that string
 * changes. An answer is stored with its question and shown only while the two still match.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import type { AnnouncementAudiencePreview } from '@/common/rules/notices/audience';
import { useAnnouncementAudiencePreview } from './use-announcement-mutations';

interface Outcome {
  question: string;
  audience?: AnnouncementAudiencePreview;
  error?: Error;
}

/** Asks the server whom a notice would reach, and again when the users change. Only the latest answer counts. */
export function useAudience(userIds: readonly string[]) {
  const preview = useAnnouncementAudiencePreview();
  const [attempt, setAttempt] = useState(0);
  const [outcome, setOutcome] = useState<Outcome>();
  // Users a and b give "0 a,b", and after a retry "1 a,b", so the effect runs again for the same
  // users. Without users nothing is asked.
  const question = userIds.length > 0 ? `${attempt} ${userIds.join()}` : null;

  const ask = useEffectEvent(() => preview.mutateAsync(userIds));
  useEffect(() => {
    if (question === null) return;
    let isLatest = true;
    ask().then(
      (audience) => isLatest && setOutcome({ question, audience }),
      (error: Error) => isLatest && setOutcome({ question, error }),
    );
    return () => {
      isLatest = false;
    };
  }, [question]);

  // Compared while rendering, so an old audience is gone in the very render in which the users
  // change.
  const current = outcome?.question === question ? outcome : undefined;
  return {
    audience: current?.audience,
    error: current?.error,
    isLoading: question !== null && !current,
    retry: () => setAttempt(attempt + 1),
  };
}
