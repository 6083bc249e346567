/** Which tasks were done, by whom and when. */
import { CircleCheck, History } from 'lucide-react';
import { useState } from 'react';
import { useTodayDateString } from '@/common/clock/use-today';
import { formatDayLocale, formatInZone } from '@/common/days/date-texts';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { groupBy } from '@/common/group-by';
import { personFullName } from '@/common/people/person-name';
import { countOf } from '@/common/text/counts';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { FigureTile } from '@/common/ui/display/figure-tile';
import { Status } from '@/common/ui/display/status';
import { DataView, FailedNotice } from '@/common/ui/feedback/data-view';
import { SkeletonRows } from '@/common/ui/feedback/skeleton';
import { Combobox } from '@/common/ui/fields/combobox';
import { Field } from '@/common/ui/fields/field';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { PaginadorDeLista } from '@/common/ui/lists/list-paginator';
import { usePaginadorDeLista } from '@/common/ui/lists/use-list-paginator';
import type { TaskInstance } from '../public/task-records';
import { ColorBar, PriorityBadge } from './task-look';
import { useTaskPeople } from './task-people';
import { HISTORY_PERIODS, type HistoryPeriod, historyRange, useTaskHistory } from './task-reads';

/**
 * Stands for no filter by person, as the picker works with a string value. It is turned into
 * undefined before the read and must never reach the query as an id.
 */
const EVERYBODY = '__all__';

/**
 * The two filters decide what is read: the period becomes a range of days, and the range and the
 * person go to useTaskHistory. The finished tasks that come back are split by the person they were
 * assigned to, one card each. Tasks without such a person share one card, under an empty key.
 */
export function TaskHistoryTab() {
  const [period, setPeriod] = useState<HistoryPeriod>('week');
  const [userId, setUserId] = useState(EVERYBODY);
  const { people, emptyMessage } = useTaskPeople();
  // Worked out on each render from the current day, so when useTodayDateString moves on to the
  // next day the range moves along and other rows are read.
  const range = historyRange(period, useTodayDateString());
  const history = useTaskHistory({ ...range, userId: userId === EVERYBODY ? undefined : userId });

  // The notice takes the place of the whole tab, filters included. The chosen period and person
  // live in this component's state, above the return, so they are still set when a retry succeeds.
  // All hooks must stay above this line, or a failed read would skip some of them.
  if (history.error)
    return (
      <FailedNotice
        title="Error al cargar el historial"
        message={history.error.message}
        retry={() => void history.refetch()}
        retrying={history.isFetching}
      />
    );
  return (
    <section aria-label="Historial de tareas" className="flex flex-col gap-3">
      <div className="grid items-stretch gap-3 lg:grid-cols-[1fr_16rem]">
        <Card>
          <CardHeader>
            <CardTitle>Filtros</CardTitle>
          </CardHeader>
          <CardContent className="grid gap-x-4 pb-2 sm:grid-cols-2">
            <Field label="Período">
              <SelectField
                value={period}
                onValueChange={(next) => setPeriod(next as HistoryPeriod)}
                placeholder="Seleccionar período"
              >
                {Object.entries(HISTORY_PERIODS).map(([value, { label }]) => (
                  <SelectItem key={value} value={value}>
                    {label}
                  </SelectItem>
                ))}
              </SelectField>
            </Field>
            <Field label="Usuario">
              <Combobox
                value={userId}
                emptyMessage={emptyMessage}
                onChange={setUserId}
                options={[
                  { value: EVERYBODY, label: 'Todos los usuarios' },
                  ...people.map(({ id, name }) => ({ value: id, label: name })),
                ]}
              />
            </Field>
          </CardContent>
        </Card>
        <FigureTile large label="Tareas completadas" value={history.data?.stats.completed} />
      </div>
      <DataView
        read={history}
        isEmpty={({ instances }) => instances.length === 0}
        loading={
          <Card>
            <SkeletonRows rows={4} columns={4} />
          </Card>
        }
        empty={{
          icon: <History aria-hidden />,
          title: 'No hay tareas completadas en este período',
          description: 'Las tareas completadas aparecerán aquí',
        }}
      >
        {({ instances }) =>
          [...groupBy(instances, ({ assignedUserId }) => assignedUserId ?? '')].map(([id, tasks]) => (
            <AssigneeCard key={id} tasks={tasks} />
          ))
        }
      </DataView>
    </section>
  );
}

/**
 * The smallest size is also the first one used, and the paginator appears only above it. The
 * comparison is with 20 and not with the size now chosen: somebody with 30 tasks who picks 50 per
 * page sees them all, and still has the paginator to go back to 20.
 */
const PAGE_SIZES = [20, 50, 100] as const;

/** In pages: a month of a whole staff has thousands of tasks. */
function AssigneeCard({ tasks }: { tasks: readonly [TaskInstance, ...TaskInstance[]] }) {
  // Paging concerns this card alone, so each person's list has its own page and size. The badge
  // counts all of the person's tasks, not just those on the page.
  const { visibles, irAPagina, cambiarTamano, ...pages } = usePaginadorDeLista(tasks, { tamanoInicial: PAGE_SIZES[0] });
  // The type promises at least one task, so the first can always be read. All tasks of a card have
  // the same assigned id, so the first speaks for the rest.
  const { assignedUser } = tasks[0];
  // Covers both a person who can't be found and one whose full name is empty; || rather than ?? is
  // what catches the second.
  const name = (assignedUser && personFullName(assignedUser)) || 'Usuario desconocido';
  return (
    <Card aria-label={name}>
      <CardHeader className="items-center pb-2">
        <CardTitle>{name}</CardTitle>
        {assignedUser?.email && <span className="text-sm text-secondary">{assignedUser.email}</span>}
        <Status className="ml-auto">{countOf(tasks.length, 'completada', 'completadas')}</Status>
      </CardHeader>
      <ul className="divide-y divide-line-faint border-t border-line">
        {visibles.map((task) => (
          <DoneTask key={task.id} task={task} />
        ))}
      </ul>
      {pages.total > PAGE_SIZES[0] && (
        <PaginadorDeLista
          {...pages}
          opcionesDeTamano={PAGE_SIZES}
          onPagina={irAPagina}
          onTamano={cambiarTamano}
          sustantivo={{ singular: 'tarea', plural: 'tareas' }}
          className="border-t border-line px-4 py-1.5"
        />
      )}
    </Card>
  );
}

/**
 * Shows the day for which the task was planned and, apart from it, when it was completed and by
 * whom. These can differ, and so can the person who completed it and the one named on the card.
 */
function DoneTask({ task }: { task: TaskInstance }) {
  // Null when no moment can be read from the record; then the time is left out and the name of
  // whoever completed the task can still appear.
  const completedAt = leerMarcaDeTiempo(task.completedAt);
  return (
    <li className="flex min-h-9 flex-wrap items-center gap-x-3 px-4 py-1 text-sm">
      <ColorBar task={task} />
      <span title={task.title} className="min-w-40 flex-1 truncate text-base font-medium">
        {task.title}
      </span>
      <PriorityBadge priority={task.priority} />
      <span className="w-24">
        {formatDayLocale(task.scheduledDate, { weekday: 'short', day: 'numeric', month: 'short' })}
      </span>
      <span className="w-56 truncate text-secondary">
        {completedAt !== null &&
          formatInZone(completedAt, { day: 'numeric', month: 'short', hour: '2-digit', minute: '2-digit' })}
        {task.completedByUser?.name && ` por ${task.completedByUser.name}`}
      </span>
      <CircleCheck aria-label="Completada" className="size-4 shrink-0 text-success" />
    </li>
  );
}
