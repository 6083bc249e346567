import { gymChallenges, gymChallengeWinners } from '@main/powersync/tables/engagement.tables';
import type { DemoBuilder } from './builder';
import type { DemoMember } from './members';

export function addChallenges(demo: DemoBuilder, members: readonly DemoMember[]): void {
  const { random } = demo;
  const prizes = [
    { rank: 1, label: 'Un mes gratis' },
    { rank: 2, label: 'Termo Ánimo' },
    { rank: 3, label: 'Toalla deportiva' },
  ];
  const challenge = (title: string, goal: number, from: number, to: number, status: 'PUBLISHED' | 'DRAFT') =>
    demo.add(gymChallenges, {
      title,
      description: 'Cuenta un entrenamiento por día.',
      metric: 'asistencias',
      goal,
      starts_at: demo.at(demo.daysAgo(from), '00:00'),
      ends_at: demo.at(demo.daysAgo(to), '23:59'),
      prizes: JSON.stringify(prizes),
      status,
      created_at: demo.at(demo.daysAgo(Math.max(from, 0) + 3), '12:00'),
    });
  const past = challenge('20 visitas en un mes', 20, 50, 20, 'PUBLISHED');
  challenge('Reto de constancia', 16, 12, -18, 'PUBLISHED');
  challenge('Madrugadores', 10, -20, -50, 'DRAFT');
  const settled_at = demo.at(demo.daysAgo(19), '06:00');
  random
    .shuffled(members.filter(({ isCurrent, habit }) => isCurrent && habit > 3))
    .slice(0, 3)
    .forEach(({ id, person }, at) =>
      demo.add(gymChallengeWinners, {
        challenge_id: past,
        rank: at + 1,
        external_member_id: id,
        display_name: person.name,
        prize: prizes[at]!.label,
        redemption_code: `ANIMO-${random.int(1000, 9999)}`,
        settled_at,
        redeemed_at: at === 1 ? demo.at(demo.daysAgo(15), '19:10') : null,
        created_at: settled_at,
      }),
    );
}
