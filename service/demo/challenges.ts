/** Challenges in every stage, with members of the app taking part. */
import { gymChallenges, gymChallengeWinners } from '@main/powersync/tables/engagement.tables';
import {
  bringInWinners,
  findChallenges,
  recordDelivery,
  saveStandings,
  standingsOf,
  type StoredChallenge,
} from '../books/challenge-app';
import type { RowInput } from '../core/rows';
import type { Store } from '../core/store';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';
import type { Random } from './random';

const MOST_PARTICIPANTS = 24;

/** The linked members who come most often join, and together they advance by about that share of the goal. */
export function advanceChallenge(store: Store, challenge: StoredChallenge, share: number, random: Random): number {
  // Later calls add to the values already saved; members are picked only while the challenge has
  // no participants.
  const { participants } = standingsOf(store, challenge.id);
  // The id settles ties in check-ins, so the same members are picked each time.
  if (participants.length === 0)
    participants.push(
      ...store.all<(typeof participants)[number]>(
        `SELECT m.id AS memberId, l.display_name AS displayName, 0 AS value
         FROM _app_links l JOIN members m ON m.id = l.member_id
         WHERE l.status = 'active' AND m.membership_status = 'ACTIVE' AND m.gym_id = ?
         ORDER BY m.total_check_ins DESC, m.id LIMIT ?`,
        challenge.gym_id,
        MOST_PARTICIPANTS,
      ),
    );
  // In a collective challenge they share the step: 30 % of 100,000 among 24 members is 1,250 each.
  // Otherwise each gets the full step, varied at random: a goal of 20 with share 1 and a draw of
  // 0.5 gives 20 × 0.9 = 18. Some thus miss the goal and others pass it.
  const step = (challenge.goal * share) / (challenge.kind === 'collective' ? participants.length : 1);
  for (const participant of participants) participant.value += Math.ceil(step * (0.5 + random.next() * 0.8));
  saveStandings(store, challenge.id, { participants });
  return participants.length;
}

const PRIZES = ['Un mes gratis', 'Termo Ánimo', 'Toalla deportiva'].map((label, at) => ({ rank: at + 1, label }));

export function addChallenges(demo: DemoBuilder, { accounts }: Essentials): void {
  const { store, random } = demo;
  /** From and to in days before today. */
  const add = (from: number, to: number, values: RowInput<typeof gymChallenges>) =>
    demo.add(gymChallenges, {
      description: 'Cuenta una visita por día.',
      metric: 'asistencias',
      prizes: JSON.stringify(PRIZES),
      status: 'PUBLISHED',
      starts_at: demo.at(demo.daysAgo(from), '00:00'),
      ends_at: demo.at(demo.daysAgo(to), '23:59'),
      created_at: demo.at(demo.daysAgo(Math.max(from, 0) + 3), '12:00'),
      ...values,
    });
  // Marks the challenge as delivered, then reads it back from the store, because advancing needs
  // the stored row and not the values passed to `add`.
  function play(id: string, share: number) {
    recordDelivery(store, id, 'delivered');
    const [challenge] = findChallenges(store, 'id = ?', id);
    advanceChallenge(store, challenge!, share, random);
    return challenge!;
  }

  const past = play(add(50, 20, { title: '20 visitas en un mes', goal: 20 }), 1);
  // It ended 20 days ago, so it is settled the next morning, before the winners are brought in.
  saveStandings(store, past.id, { settledAt: demo.at(demo.daysAgo(19), '06:00') });
  bringInWinners(store, past);
  // No challenge is named in the query: at this point only the past one has had winners brought
  // in. With fewer than two winners nothing is redeemed.
  const second = store.get<{ id: string }>('SELECT id FROM gym_challenge_winners WHERE rank = 2');
  if (second)
    store.update(gymChallengeWinners, second.id, {
      redeemed_at: demo.at(demo.daysAgo(15), '19:10'),
      redeemed_by_user_id: accounts['gerencia@animo.example'],
    });

  // A negative day lies ahead: this one began 12 days ago and ends in 18.
  play(add(12, -18, { title: 'Reto de constancia', goal: 16 }), 0.55);
  const together = { kind: 'collective', metric: 'volumen_kg', prizes: '[]' } as const;
  const description = 'Entre todos: cada kilo que registres en la app suma.';
  play(add(6, -24, { ...together, title: 'Cien toneladas', goal: 100_000, description }), 0.3);
  // Never played, so the draft has no delivery and no participants. It starts in 20 days, yet its
  // creation is 3 days ago, because `add` counts a future start as day 0.
  add(-20, -50, { title: 'Madrugadores', goal: 10, requires_validation: 'start', status: 'DRAFT' });
}
