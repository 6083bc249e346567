/** Songs, rounds and refusals for the tests of the jukebox's screens. */
import { HttpError } from '@/common/rest/http-error';
import type { JukeboxRequest, JukeboxRound } from '../client/jukebox-records';

/** Its title is the id in capitals. */
export const sampleRequest = (id: string, values: Partial<JukeboxRequest> = {}): JukeboxRequest => ({
  id,
  title: id.toUpperCase(),
  artist: 'Los Invitados',
  link: null,
  sentAt: '2025-10-07T10:00:00Z',
  votes: null,
  status: 'pending',
  statusChangedAt: '2025-10-07T10:00:00Z',
  ...values,
});

export const sampleRound = (id: string, values: Partial<JukeboxRound> = {}): JukeboxRound => ({
  id,
  state: 'open',
  startsAt: '2025-10-06T02:00:00Z',
  closesAt: '2025-10-13T02:00:00Z',
  winners: [],
  ...values,
});

export const serverRefusal = (status: number, body: object) => new HttpError({ status, body });
