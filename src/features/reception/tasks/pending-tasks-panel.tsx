/** The user's tasks of the day, ticked off as they are done. Works offline. */
import { Check, CircleCheck, ClipboardList } from 'lucide-react';
import type { Read } from '@/common/async/read';
import { useAuthStore } from '@/common/session/session';
import { labelOf } from '@/common/text/codes';
import { mergeClassNames } from '@/common/ui/class-names';
import { Badge } from '@/common/ui/display/badge';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { EmptyNotice } from '@/common/ui/feedback/data-view';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { toast } from '@/common/ui/feedback/toast';
import { TASK_PRIORITY_LABELS, taskColor } from '@/features/tasks/public/task-labels';
import type { TaskInstance } from '@/features/tasks/public/task-records';
import { useMyTasksToday, useUpdateTaskStatus } from '@/features/tasks/public/use-tasks';
import { ReadFailure } from '../page/read-failure';

/**
 * The one test of done for the counter, the row and the toggle. Whatever status is not 'COMPLETED'
 * counts as still to do.
 */
const isDone = ({ status }: TaskInstance) => status === 'COMPLETED';

export function PendingTasksPanel() {
  // One id serves twice: it picks whose list is read and is sent as the person who completed a
  // task.
  const userId = useAuthStore((state) => state.user?.id ?? '');
  const read = useMyTasksToday(userId);
  // Ticks are not kept here. A row is drawn from the data read, so it changes when that data does,
  // and a failed change only shows its message.
  const change = useUpdateTaskStatus({ onError: (error) => toast.error(error.message) });
  // Before the data arrives this is an empty list, with 0 of 0 completed. Both numbers are then
  // equal, which is why the badge and the success notice also ask for a length above zero. With
  // three tasks and two done the badge says 2/3 and the notice stays away.
  const tasks = read.data ?? [];
  const completed = tasks.filter(isDone).length;
  // A toggle sends the opposite of the status the task had when drawn. Completing names the user
  // who did it; reopening sends no user.
  return (
    <Card>
      <CardHeader className="items-center">
        <CardTitle className="flex items-center gap-2">
          <CircleCheck aria-hidden className="size-4 text-accent-tone" />
          Tareas Pendientes
        </CardTitle>
        <CardDescription className="flex-1">Actividades por completar</CardDescription>
        {tasks.length > 0 && (
          <Badge className="tabular-nums">
            {completed}/{tasks.length} completadas
          </Badge>
        )}
      </CardHeader>
      <CardContent className="gap-2 py-3">
        <Tasks
          read={read}
          onToggle={(task) =>
            change.mutate(
              isDone(task)
                ? { instanceId: task.id, status: 'PENDING' }
                : { instanceId: task.id, status: 'COMPLETED', completedByUserId: userId },
            )
          }
        />
        {tasks.length > 0 && completed === tasks.length && <Alert kind="success">¡Todas las tareas completadas!</Alert>}
      </CardContent>
    </Card>
  );
}

/**
 * The order of the checks matters: an error comes before loading, and loading before the empty
 * notice, so nobody is told there are no tasks while they are still being read.
 */
function Tasks({ read, onToggle }: { read: Read<TaskInstance[]>; onToggle: (task: TaskInstance) => void }) {
  if (read.error) return <ReadFailure what="las tareas" read={read} />;
  if (read.isLoading) return <LoadingSpinner className="py-8" />;
  // Catches missing data as well as an empty list, so the list below can map without another
  // check.
  if (!read.data?.length)
    return (
      <EmptyNotice
        icon={<ClipboardList aria-hidden />}
        title="No hay tareas pendientes"
        description="Las tareas asignadas aparecerán aquí"
      />
    );
  return (
    <ul aria-label="Tareas" className="flex flex-col gap-1">
      {read.data.map((task) => (
        <TaskRow key={task.id} task={task} onToggle={onToggle} />
      ))}
    </ul>
  );
}

/**
 * Hands the whole task back on a click, because the panel derives the next status from the current
 * one. The button acts as a checkbox: its icon is hidden from screen readers, so the state is told
 * by aria-checked and the name by the task's title.
 */
function TaskRow({ task, onToggle }: { task: TaskInstance; onToggle: (task: TaskInstance) => void }) {
  const done = isDone(task);
  return (
    <li
      className={mergeClassNames(
        'flex min-h-11 items-center gap-3 rounded-control px-2 py-1.5',
        done && 'bg-recessed text-secondary',
      )}
    >
      <button
        type="button"
        role="checkbox"
        aria-checked={done}
        aria-label={task.title}
        onClick={() => onToggle(task)}
        className={mergeClassNames(
          'flex size-5 shrink-0 items-center justify-center rounded-full border-2',
          done ? 'border-success bg-success text-card' : 'border-line-strong hover:border-success',
        )}
      >
        {done && <Check aria-hidden className="size-3" strokeWidth={3} />}
      </button>
      <div className={mergeClassNames('min-w-0 flex-1', done && 'line-through')}>
        <p className="truncate font-medium">{task.title}</p>
        {task.description && <p className="text-sm text-secondary">{task.description}</p>}
      </div>
      <Badge color={taskColor(task)} className={done ? 'opacity-60' : undefined}>
        {labelOf(TASK_PRIORITY_LABELS, task.priority)}
      </Badge>
    </li>
  );
}
