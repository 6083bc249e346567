/** Today's classes: which one is on, which is next, and whether there is room. */
import { Dumbbell } from 'lucide-react';
import type { Read } from '@/common/async/read';
import { useMinuteOfDay } from '@/common/clock/use-today';
import { timeOfMinutes } from '@/common/days/clock-times';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Card, CardContent, CardDescription, CardFooter, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Status, type StatusTone } from '@/common/ui/display/status';
import { EmptyNotice } from '@/common/ui/feedback/data-view';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import type { ClassSession } from '@/features/classes/sessions/public/class-sessions';
import { locationLabel } from '@/features/classes/templates/public/class-labels';
import { ReadFailure } from '../page/read-failure';
import { ReceptionList, ReceptionRow } from '../page/reception-list';
import { type ClassPhase, classSessionPhase } from './class-phase';

/**
 * Typed as a Record over the phases, so a phase added to ClassPhase does not compile until it has
 * a label and a tone here.
 */
const PHASES: Record<ClassPhase, { label: string; tone: StatusTone }> = {
  progress: { label: 'En progreso', tone: 'ok' },
  completed: { label: 'Finalizada', tone: 'off' },
  next: { label: 'Próxima', tone: 'accent' },
};

interface TodayClassesCardProps {
  read: Read<ClassSession[]>;
  /** Where the whole schedule is, for those who may open it. */
  schedulePath?: string | undefined;
}

/**
 * The footer appears only when a path is given. The card checks no permission itself: the caller
 * leaves the path out for those who may not open the schedule.
 */
export const TodayClassesCard = ({ read, schedulePath }: TodayClassesCardProps) => (
  <Card>
    <CardHeader>
      <CardTitle>Clases de Hoy</CardTitle>
      <CardDescription>Horario de clases para hoy</CardDescription>
    </CardHeader>
    <CardContent>
      <TodayClasses read={read} />
    </CardContent>
    {schedulePath && (
      <CardFooter>
        <Button variant="neutral" outline className="flex-1" linkTo={schedulePath}>
          Ver horario completo
        </Button>
      </CardFooter>
    )}
  </Card>
);

/**
 * Keeps apart four states of the read: failed, not there yet, empty and filled. The error is
 * tested first, because a failed read without data would otherwise stay a skeleton.
 */
function TodayClasses({ read }: { read: Read<ClassSession[]> }) {
  // Stands before the early returns because React needs the same hooks in the same order on each
  // render. The minute becomes text to compare with the sessions' times: minute 605 is "10:05".
  // When the minute changes, the phases below are worked out again.
  const now = timeOfMinutes(useMinuteOfDay());
  if (read.error) return <ReadFailure what="las clases" read={read} />;
  if (!read.data) return <SkeletonLines lines={3} />;
  if (read.data.length === 0)
    return (
      <EmptyNotice
        icon={<Dumbbell aria-hidden />}
        title="No hay clases programadas para hoy"
        description="Las clases aparecerán aquí cuando estén programadas"
      />
    );
  return (
    <ReceptionList label="Clases de hoy">
      {read.data.map((session) => {
        // For a class from "09:00" to "10:00", "08:59" gives next, "09:00" and "10:00" both give
        // progress, and "10:01" gives completed. Nothing is stored; the phase follows from the
        // clock at each render.
        const phase = classSessionPhase(session.startTime, session.endTime, now);
        // The phase decides the muted text and the status label. The full badge is independent of
        // it and comes from isFull, not from the two enrolment numbers shown at the end of the
        // row.
        return (
          <ReceptionRow
            key={session.id}
            className={phase === 'completed' ? 'text-secondary' : undefined}
            lead={<Dumbbell aria-hidden />}
            title={session.className}
            badges={
              <>
                <Status tone={PHASES[phase].tone}>{PHASES[phase].label}</Status>
                {session.isFull && <Badge color="red">Lleno</Badge>}
              </>
            }
            details={
              <>
                <span>Instructor: {session.instructorName}</span>
                {session.branchName && <span>· {session.branchName}</span>}
                {session.location && <span>· {locationLabel(session.location)}</span>}
              </>
            }
            end={
              <div className="text-right text-sm tabular-nums">
                <p className="font-medium">
                  {session.startTime} - {session.endTime}
                </p>
                <p className="text-secondary">
                  {session.currentEnrollment}/{session.maxCapacity} inscritos
                </p>
              </div>
            }
          />
        );
      })}
    </ReceptionList>
  );
}
