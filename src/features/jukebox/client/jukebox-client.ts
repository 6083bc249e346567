/**
 * The one client of the jukebox, which lives on the server alone. Each method gives the answer's body as it came, and
 * rejects as the REST client does: see `describeJukeboxError`.
 */
import type { ApiClient, RequestOptions } from '@/common/rest/api-client';
import { HttpError } from '@/common/rest/http-error';
import type { JukeboxRejectReason, JukeboxReviewDecision } from '@/common/rules/jukebox/review-rules';
import { createApiClient } from '@/common/session/session';
import type {
  JukeboxOfficialList,
  JukeboxQueueEntry,
  JukeboxRequest,
  JukeboxRound,
  JukeboxSettings,
  NowPlayingMatch,
  NowPlayingReport,
  RecentlyPlayedSong,
} from './jukebox-records';

export interface RequestsAnswer {
  data: JukeboxRequest[];
  meta?: { pendingCount?: number };
}

export interface ReviewBody {
  reviewId: string;
  requestId: string;
  decision: JukeboxReviewDecision;
  reason?: JukeboxRejectReason;
  note?: string;
  mergeIntoId?: string;
  authorExternalMemberId?: string;
}

export interface ReviewAnswer {
  data: {
    request: JukeboxRequest;
    /** The server had already done this very review. */
    replayed: boolean;
    /** The song also went straight into the queue. */
    autoQueued?: boolean;
    autoQueuedBranchId?: string | null;
  };
}

export interface OfficialListBody {
  expectedVersion: number;
  requestIds: string[];
  /** Only when it changed; null clears it. */
  note?: string | null;
  opId: string;
}

interface QueueAnswer {
  /** In playing order. */
  data: JukeboxQueueEntry[];
  meta?: { hasMore?: boolean; recentlyPlayed?: RecentlyPlayedSong[] };
}

interface QueueResolution {
  branchId: string;
  songKey: string;
  outcome: 'played' | 'skipped';
  playOpId: string;
}

export interface NowPlayingAnswerBody {
  branchId: string;
  title: string;
  artist: string;
  songId: string;
  answer: 'same' | 'different';
  answerId: string;
}

const REQUESTS_SHOWN = 100;
const ROUNDS_SHOWN = 10;

interface Payload {
  data: unknown;
}

/** An answer without data is none: an empty list would be made up, and a write may or may not have been done. */
function withData<Answer extends Payload>({ data: body }: { data: Answer | null }): Answer {
  if (body?.data == null) throw new HttpError('NETWORK_ERROR');
  return body;
}

function createJukeboxClient(api: ApiClient) {
  const read = async <Answer extends Payload>(path: string, params?: RequestOptions['params']) =>
    withData(await api.get<Answer | null>(path, { params }));
  const write = async <Answer extends Payload>(path: string, body: object) =>
    withData(await api.post<Answer | null>(path, body));

  return {
    listRequests: (query: { status: 'pending' } | { status: 'approved'; roundId: string }) =>
      read<RequestsAnswer>('/requests', { ...query, limit: REQUESTS_SHOWN }),
    review: (body: ReviewBody) => write<ReviewAnswer>('/requests/review', body),
    listRounds: () => read<{ data: JukeboxRound[] }>('/rounds', { limit: ROUNDS_SHOWN }),
    getOfficialList: () => read<{ data: JukeboxOfficialList }>('/official-list'),
    setOfficialList: (body: OfficialListBody) =>
      write<{ data: { list: JukeboxOfficialList } }>('/official-list/set', body),
    getQueue: (branchId: string | null) => read<QueueAnswer>('/queue', { branchId }),
    resolveQueue: (body: QueueResolution) => api.post('/queue/resolve', body).then(() => {}),
    /** An answer without data means that the report wasn't taken. */
    setNowPlaying: async (report: NowPlayingReport) =>
      (await api.post<{ data?: { match: NowPlayingMatch; autoResolved: boolean } } | null>('/now-playing/set', report))
        .data,
    answerNowPlaying: (body: NowPlayingAnswerBody) =>
      write<{ data: { match: NowPlayingMatch } }>('/now-playing/answer', body),
    getSettings: () => read<{ data: JukeboxSettings }>('/settings'),
    setSettings: (body: { active: boolean }) => write<{ data: { settings: JukeboxSettings } }>('/settings', body),
  };
}

export type JukeboxClient = ReturnType<typeof createJukeboxClient>;

export const jukeboxClient = createJukeboxClient(createApiClient('/gym-jukebox'));
