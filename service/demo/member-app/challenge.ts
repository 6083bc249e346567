import { gymChallenges } from '@main/powersync/tables/engagement.tables';
import {
  appChallengeOf,
  findChallenges,
  IS_IN_APP,
  recordDelivery,
  saveStandings,
  type StoredChallenge,
} from '../../books/challenge-app';
import { advanceChallenge } from '../challenges';
import { Random } from '../random';
import type { RunningDemo, Verb } from '../verb';

type Service = RunningDemo['service'];

const waiting = ({ store }: Service) => findChallenges(store, "status = 'PUBLISHED' AND nubo_delivery_status = 'pending'");

const inPhase = ({ store, clock }: Service, ...phases: string[]) =>
  findChallenges(store, IS_IN_APP).filter((challenge) =>
    phases.includes(appChallengeOf(store, challenge, clock.now()).status),
  );

interface Step {
  find: (service: Service) => StoredChallenge[];
  /** When it finds none. */
  missing: string;
  /** Says what happened. */
  apply: (service: Service, challenge: StoredChallenge) => string;
}

const answer = (outcome: 'delivered' | 'rejected'): Step => ({
  find: waiting,
  missing: 'No challenge waits for the app. Publish one in "Retos" first.',
  apply({ store }, { id }) {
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
      find: (service) => inPhase(service, 'active'),
      missing: 'No challenge is running in the app.',
      apply: ({ store, clock }, challenge) =>
        `${advanceChallenge(store, challenge, 0.25, new Random(clock.now()))} members advanced`,
    },
  ],
  [
    'settle',
    {
      find: (service) => inPhase(service, 'active', 'closed'),
      missing: 'No challenge is left to settle.',
      apply({ store, clock }, challenge) {
        if (appChallengeOf(store, challenge, clock.now()).status === 'active')
          store.update(gymChallenges, challenge.id, { ends_at: clock.iso() });
        saveStandings(store, challenge.id, { settledAt: clock.iso() });
        return 'ended and settled; its page brings in those who reached the goal';
      },
    },
  ],
]);

export default {
  usage: `<${[...STEPS.keys()].join(' | ')}>`,
  description: 'Takes or refuses the published challenges, or advances or ends those that run.',
  run({ service }, [name = '']) {
    const step = STEPS.get(name);
    if (!step) throw new Error(`Say what the app does: ${this.usage}.`);
    const found = step.find(service);
    if (found.length === 0) throw new Error(step.missing);
    return service.store.transaction(() =>
      found.map((challenge) => `"${challenge.title}": ${step.apply(service, challenge)}.`).join('\n'),
    );
  },
} satisfies Verb;
