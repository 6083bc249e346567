/** How many people come at which hour, and about how many are inside. It shows no names and no money. */
import { Users } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { BACK_TO_REPORTS } from '@/common/page/ways-back';
import { ROUTES } from '@/common/routing/routes';
import { useGymContext } from '@/common/session/use-gym-context';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { Card } from '@/common/ui/display/card';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { EmptyStateCard } from '@/common/ui/feedback/empty-state-card';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { useBranchesQuery } from '@/features/settings/branches/public/branches';
import type { Branch } from '@main/powersync/tables/row-types';
import { ArrivalsByHourCard } from './arrivals-by-hour-card';
import { occupancyStatus, PRESENCE_WINDOW_MINUTES } from './compute-arrivals';
import { useAfluencia } from './use-arrivals';

/**
 * The reads live in `AfluenciaContent`, a child of the guard, so its hooks run only if the guard
 * renders its children.
 */
export const AfluenciaPage = () => (
  <PermissionGuard
    access="reports.afluencia"
    fallback={
      <PermissionDenied
        subtitle="No tienes permiso para ver la afluencia"
        description="Pide a quien administra el gimnasio que te dé «Afluencia» en tu rol."
        {...BACK_TO_REPORTS}
      />
    }
  >
    <AfluenciaContent />
  </PermissionGuard>
);

/**
 * Settles on a branch, reads its arrivals and shows one state at a time. The hooks stand before
 * any choice of output, since React needs them in the same order on each render.
 */
function AfluenciaContent() {
  const { gymId, branchId: ownBranchId, isLoading } = useGymContext();
  const { data: branches, ...list } = useBranchesQuery(gymId);
  // Holds the id and not the branch, so name and capacity come from the current list. Null until
  // the user chooses.
  const [picked, setPicked] = useState<string | null>(null);
  // Looked up again on each render: the user's choice first, then their own branch, then the first
  // of the list. If a chosen branch disappears from the list, the page falls back by itself. The
  // result is undefined only when the list is empty, and then, once loading is over,
  // `useAfluencia` gets null and reads nothing.
  const branch =
    branches.find(({ id }) => id === picked) ?? branches.find(({ id }) => id === ownBranchId) ?? branches[0];
  // The user's own branch is nearly always the one, so its entries are read together with the list.
  const arrivals = useAfluencia(branch?.id ?? (list.isLoading ? ownBranchId : null));

  // Loading is tested first, since a list that has not arrived would otherwise be announced as "no
  // active branches". The error comes before the branch for the same reason: a failed list must
  // not pass for an empty one.
  return (
    <Page>
      <PageHeader
        title="Afluencia"
        subtitle="Cuánta gente llega por hora, y cuántos hay ahora (aprox.)"
        rightContent={
          branches.length > 1 && (
            <SelectField
              aria-label="Sucursal"
              placeholder="Sucursal"
              value={branch?.id ?? ''}
              onValueChange={setPicked}
              className="w-52"
            >
              {branches.map(({ id, name }) => (
                <SelectItem key={id} value={id}>
                  {name}
                </SelectItem>
              ))}
            </SelectField>
          )
        }
        {...BACK_TO_REPORTS}
      />
      {isLoading || list.isLoading ? (
        <Counting />
      ) : list.error ? (
        <Failed title="No se pudieron leer las sucursales" message={list.error.message} retry={list.refetch} />
      ) : branch ? (
        <BranchArrivals branch={branch} arrivals={arrivals} />
      ) : (
        <Empty title="No hay sucursales activas" description="Activa una sucursal para ver su afluencia." />
      )}
    </Page>
  );
}

const Counting = () => <LoadingSpinner className="flex-1" text="Contando entradas…" />;

const Empty = (props: { title: string; description: string }) => <EmptyStateCard icon={<Users />} {...props} />;

/**
 * `retry` is taken out so that the remaining props are just the texts of the notice. `void` drops
 * whatever the refetch returns, as nobody here waits for it.
 */
const Failed = ({ retry, ...texts }: { title: string; message: string; retry: () => unknown }) => (
  <Card>
    <FailedNotice {...texts} retry={() => void retry()} />
  </Card>
);

/**
 * The parent makes the read and passes it down whole, so the entries can load while the branch
 * list is still on its way.
 */
interface BranchArrivalsProps {
  branch: Branch;
  arrivals: ReturnType<typeof useAfluencia>;
}

function BranchArrivals({ branch, arrivals }: BranchArrivalsProps) {
  // `data` has three meanings: undefined when there is nothing readable, null when the branch had
  // no entries, and otherwise the summary. The checks below depend on keeping them apart.
  const { data: afluencia, dia, error, isLoading, refetch } = arrivals;
  if (isLoading) return <Counting />;
  // Must come before the `!afluencia` test, which is also true for undefined and would report a
  // failed read as a branch without entries. Old figures that are still present are shown even if
  // `error` is set.
  if (afluencia === undefined)
    return (
      <Failed
        title="No se pudieron leer los accesos"
        message={error?.message ?? 'Falló la lectura de accesos'}
        retry={refetch}
      />
    );
  // Only null gets this far. A quiet day is not null: it has a summary whose hours are all 0.
  if (!afluencia)
    return (
      <Empty
        title="Esta sucursal no registra entradas"
        description="Ninguna entrada de socios ni visitas pagadas en los últimos 29 días."
      />
    );
  // The hours can be added up because a named person is counted in just one of them. Visitors
  // without a name count once per entry.
  const total = afluencia.llegadasHoy.reduce((sum, arrivals) => sum + arrivals, 0);
  return (
    <>
      <div className="grid gap-3 lg:grid-cols-2">
        <PresentCard present={afluencia.ahoraAprox} capacity={branch.maxOccupancy} />
        <FigureCard
          title="Llegadas de hoy"
          figure={total}
          note="Socios y visitas pagadas; sin empleados ni invitados."
        />
      </div>
      <ArrivalsByHourCard afluencia={afluencia} dia={dia} />
    </>
  );
}

/**
 * The keys are those of `OccupancyStatus`; a status added there needs a tone here too. Busy and
 * full share the red tone, and the figure itself tells them apart.
 */
const STATUS_TONES = { low: 'text-success', moderate: 'text-warning', busy: 'text-danger', full: 'text-danger' };

/**
 * `present` is an estimate and may exceed the capacity, for example "aprox. 12 de 10", which takes
 * the tone of "full".
 */
function PresentCard({ present, capacity }: { present: number; capacity: number | null }) {
  // Zero is treated like a missing capacity. Without this, `occupancyStatus(0, 0)` would answer
  // "full" for an empty gym, since 0 >= 0.
  const hasCapacity = capacity !== null && capacity > 0;
  return (
    <FigureCard
      title="Ahora"
      figure={`aprox. ${present}${hasCapacity ? ` de ${capacity}` : ''}`}
      tone={hasCapacity ? STATUS_TONES[occupancyStatus(present, capacity)] : undefined}
      note={`Estimado: entradas de los últimos ${PRESENCE_WINDOW_MINUTES} min. No se registran salidas.`}
    >
      {!hasCapacity && (
        <p className="mt-2 text-sm text-warning">
          La app de tus socios no muestra la afluencia de esta sucursal hasta que pongas su capacidad.{' '}
          <Button text size="small" linkTo={ROUTES.SETTINGS.BRANCH_CONFIG}>
            Configurar la sucursal
          </Button>
        </p>
      )}
    </FigureCard>
  );
}

interface FigureCardProps {
  title: string;
  figure: ReactNode;
  /**
   * Undefined is spelled out because `PresentCard` passes it explicitly when there is no capacity.
   */
  tone?: string | undefined;
  note: string;
  children?: ReactNode;
}

/**
 * The title is both the heading and the accessible name of the card. The page tests find the cards
 * by that name, so a new title changes them as well.
 */
const FigureCard = ({ title, figure, tone, note, children }: FigureCardProps) => (
  <Card aria-label={title} className="p-4">
    <h2 className="text-sm font-medium text-secondary">{title}</h2>
    <p className={mergeClassNames('my-1 font-display text-2xl font-semibold tabular-nums', tone)}>{figure}</p>
    <p className="text-sm text-secondary">{note}</p>
    {children}
  </Card>
);
