/** The classes and appointments that the plan still allows this period. Only the server counts them. */
import { useQuery } from '@tanstack/react-query';
import { Badge } from '@/common/ui/display/badge';
import { Card, CardContent, CardDescription, CardFooter, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Status } from '@/common/ui/display/status';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import {
  fetchMemberAccessStats,
  type MemberAccessStats,
} from '@/features/members/records/public/members-writes-service';
import { shortDay } from '../member-texts';

/**
 * Taken from the class list, but used for appointments too, so one tile serves both.
 */
type Allowance = MemberAccessStats['classAccess'][number];

/**
 * The member's id is part of the key, so each member has a separate cached answer.
 */
const useMemberAccessStats = (memberId: string) =>
  useQuery({
    queryKey: ['memberAccessStats', memberId],
    queryFn: () => fetchMemberAccessStats(memberId),
    // A refusal can arrive as a normal answer with `success` false, which the query would cache
    // like any other. Only a successful answer stays fresh, for 60 seconds; anything else is stale
    // at once and is asked for again at the next occasion, such as a new mount.
    staleTime: ({ state }) => (state.data?.success ? 60_000 : 0),
  });

/**
 * The card is an extra on the tab: after loading, a failed request, an unsuccessful answer, a
 * member without an active membership and a plan without allowances all render nothing instead of
 * a message.
 */
export function ServiceAccessCard({ memberId }: { memberId: string }) {
  const { data: answer, isLoading } = useMemberAccessStats(memberId);
  if (isLoading)
    return (
      <Card className="p-4">
        <LoadingSpinner size="sm" text="Cargando acceso a servicios..." />
      </Card>
    );
  // `success` has to be tested before `data` is read, as it tells whether the answer carries any
  // figures.
  if (!answer?.success || !answer.data.hasActiveMembership) return null;
  const { renewalDate, periodStart, periodEnd, classAccess, appointmentAccess } = answer.data;
  if (classAccess.length + appointmentAccess.length === 0) return null;
  return (
    <Card>
      <CardHeader>
        <CardTitle>Acceso a Servicios</CardTitle>
        {renewalDate && <CardDescription>Se renueva: {shortDay(renewalDate)}</CardDescription>}
      </CardHeader>
      <CardContent className="gap-3">
        <Allowances title="Acceso a Clases" allowances={classAccess} />
        <Allowances title="Acceso a Especialistas" allowances={appointmentAccess} />
      </CardContent>
      {periodStart && periodEnd && (
        <CardFooter>
          Período actual: {shortDay(periodStart)} - {shortDay(periodEnd)}
        </CardFooter>
      )}
    </Card>
  );
}

/**
 * An empty list renders no heading, so a plan with classes only shows one section. Each tile's key
 * is its class type or, for appointments, its specialty type, so these must be unique within a
 * list.
 */
const Allowances = ({ title, allowances }: { title: string; allowances: readonly Allowance[] }) =>
  allowances.length > 0 && (
    <div>
      <h3 className="pb-2 text-sm font-medium text-secondary">{title}</h3>
      <ul className="grid gap-2 sm:grid-cols-2 xl:grid-cols-3">
        {allowances.map((allowance) => (
          <AllowanceTile key={allowance.classType ?? allowance.specialtyType} {...allowance} />
        ))}
      </ul>
    </div>
  );

/**
 * The badge and the remaining count take their colours from the same level, so they change
 * together.
 */
const LEVELS = {
  none: { badge: 'red', text: 'text-danger' },
  few: { badge: 'orange', text: 'text-warning' },
  enough: { badge: 'blue', text: 'text-success' },
} as const;

function AllowanceTile({ label, monthlyLimit, usedThisPeriod, remaining }: Allowance) {
  // With a limit of 8, 8 used leaves 0 and gives `none`, 6 used leaves 2 and gives `few`, and 5
  // used leaves 3 and gives `enough`. A plan without a limit also gets a level here, but it goes
  // unused, because both places that read it require a limit.
  const level = LEVELS[!remaining ? 'none' : remaining <= 2 ? 'few' : 'enough'];
  return (
    <li className="rounded-control border border-line px-3 py-2">
      <p className="flex items-center justify-between gap-2 font-medium">
        {label}
        {monthlyLimit === null ? (
          <Status>Ilimitado</Status>
        ) : (
          <Badge color={level.badge}>
            {usedThisPeriod}/{monthlyLimit}
          </Badge>
        )}
      </p>
      {monthlyLimit !== null && (
        <p className="flex justify-between gap-2 pt-1 text-sm text-secondary tabular-nums">
          <span>Usadas: {usedThisPeriod}</span>
          <span className={level.text}>Restantes: {remaining}</span>
        </p>
      )}
    </li>
  );
}
