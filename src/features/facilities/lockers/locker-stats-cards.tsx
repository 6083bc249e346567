/** How many lockers the branch has, by what can be done with them. */
import type { Read } from '@/common/async/read';
import { FigureTile, type FigureTileProps } from '@/common/ui/display/figure-tile';
import type { LockerStats } from './locker-display';

const CARDS: readonly {
  title: string;
  figure: keyof LockerStats;
  note: (stats: LockerStats) => string;
  tone: FigureTileProps['tone'];
}[] = [
  { title: 'Total Casilleros', figure: 'total', note: (stats) => `${stats.occupancyRate}% ocupación`, tone: 'accent' },
  { title: 'Disponibles', figure: 'available', note: () => 'Listos para rentar', tone: 'success' },
  { title: 'Ocupados', figure: 'occupied', note: () => 'Actualmente rentados', tone: 'accent' },
  { title: 'Por Vencer', figure: 'expiringSoon', note: () => 'Próximos a vencer', tone: 'warning' },
  { title: 'Vencidos', figure: 'expired', note: () => 'Requieren atención', tone: 'danger' },
];

/** After a failed read they are left out: the grid below tells the failure. */
export function LockerStatsCards({ read }: { read: Read<{ stats: LockerStats }> }) {
  if (read.error) return null;
  const stats = read.data?.stats;
  return (
    <div className="grid grid-cols-2 gap-3 md:grid-cols-5">
      {CARDS.map(({ title, figure, note, tone }) => (
        <FigureTile
          key={title}
          label={title}
          value={stats?.[figure]}
          {...(stats && { note: note(stats) })}
          tone={tone}
        />
      ))}
    </div>
  );
}
