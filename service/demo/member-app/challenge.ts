/*
 * Plays the app's part in the life of a challenge, on a running demo. The word after the command
 * selects a step; the step finds the challenges in the right state and changes each of them in one
 * transaction. A challenge has to be delivered before it can advance or be settled, since those
 * steps look only at challenges that are in the app.
 */
import { gymChallenges } from '@main/powersync/tables/engagement.tables';
import {
  appChallengeOf,
  findChallenges,
  IS_IN_APP,
  recordDelivery,
  saveStandings,
  type StoredChallenge,
} from '../../books/challenge-app';
import type { Store } from '../../core/store';
import { advanceChallenge } from '../challenges';
import { Random } from '../random';
import type { Verb } from '../verb';

const waiting = (store: Store) => findChallenges(store, "status = 'PUBLISHED' AND nubo_delivery_status = 'pending'");

/**
 * The phase is worked out for the present moment by appChallengeOf, so the query can't filter by
 * it.
 */
const inPhase = (store: Store, ...phases: string[]) =>
  findChallenges(store, IS_IN_APP).filter((challenge) =>
    phases.includes(appChallengeOf(store, challenge, Date.now()).status),
  );

interface Step {
  find: (store: Store) => StoredChallenge[];
  /** When it finds none. */
  missing: string;
  /** Says what happened. */
  apply: (store: Store, challenge: StoredChallenge) => string;
}

const answer = (outcome: 'delivered' | 'rejected'): Step => ({
  find: waiting,
  missing: 'No challenge waits for the app. Publish one in "Retos" first.',
  apply(store, { id }) {
    recordDelivery(store, id, outcome);
    return outcome;
  },
});

const STEPS = new Map<string, Step>([
  ['deliver', answer('delivered')],
  ['reject', answer('rejected')],
  [
    'advance',
    {
      find: (store) => inPhase(store, 'active'),
      missing: 'No challenge is running in the app.',
      // Seeding with the time makes repeated runs advance different members.
      apply: (store, challenge) =>
        `${advanceChallenge(store, challenge, 0.25, new Random(Date.now()))} members advanced`,
    },
  ],
  [
    'settle',
    {
      find: (store) => inPhase(store, 'active', 'closed'),
      missing: 'No challenge is left to settle.',
      apply(store, challenge) {
        const now = new Date().toISOString();
        // A running challenge must end before its standings are settled, and both get the same
        // instant. One that is closed already keeps its end date.
        if (appChallengeOf(store, challenge, Date.now()).status === 'active')
          store.update(gymChallenges, challenge.id, { ends_at: now });
        saveStandings(store, challenge.id, { settledAt: now });
        return 'ended and settled; its page brings in those who reached the goal';
      },
    },
  ],
]);

export default {
  usage: `<${[...STEPS.keys()].join(' | ')}>`,
  description: 'Takes or refuses the published challenges, or advances or ends those that run.',
  run({ service: { store } }, [name = '']) {
    // A missing name becomes an empty string, finds no step and gets the usage message.
    const step = STEPS.get(name);
    if (!step) throw new Error(`Say what the app does: ${this.usage}.`);
    const found = step.find(store);
    if (found.length === 0) throw new Error(step.missing);
    return store.transaction(() =>
      found.map((challenge) => `"${challenge.title}": ${step.apply(store, challenge)}.`).join('\n'),
    );
  },
} satisfies Verb;
