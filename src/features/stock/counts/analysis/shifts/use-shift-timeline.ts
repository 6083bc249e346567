/** Who was at the gym during a window, for screens. */
import { useReport } from '@/common/replica/use-report';
import { COUNT_QUERY_KEYS } from '../../records/count-queries';
import { loadShiftTimeline } from './load-shift-timeline';

/** Holds still while somebody reads it: the window is past, and only late records could change it. */
export const useShiftTimeline = (startsAt: string, endsAt: string) =>
  useReport(
    [...COUNT_QUERY_KEYS.ALL, 'shifts', startsAt, endsAt],
    () => loadShiftTimeline(startsAt, endsAt, Date.now()),
    { staleTime: 60_000 },
  );
