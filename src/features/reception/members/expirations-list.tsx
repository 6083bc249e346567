/** Memberships that run out or just did: reception renews them on the spot, or writes to the member. */
import { Bell, CircleCheck } from 'lucide-react';
import { useRef } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useNoSaleReason } from '@/common/access-guards/use-no-sale-reason';
import type { Read } from '@/common/async/read';
import { MemberAvatar } from '@/common/people/member-avatar';
import { ROUTES } from '@/common/routing/routes';
import { Button } from '@/common/ui/controls/button';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Badge } from '@/common/ui/display/badge';
import { EmptyNotice } from '@/common/ui/feedback/data-view';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { PaginadorDeLista } from '@/common/ui/lists/list-paginator';
import { usePaginadorDeLista } from '@/common/ui/lists/use-list-paginator';
import { FrozenBadge } from '@/features/members/records/public/member-holds';
import type { ExpiringMember } from '@/features/members/records/public/reception-lists';
import { ReadFailure } from '../page/read-failure';
import { ReceptionList, ReceptionRow } from '../page/reception-list';
import { useMemberNotice, type WriteTo } from './member-notice-dialog';
import { expiryDayLabel, expiryNoticeSeed, planLabel } from './notice-texts';

/**
 * The first entry is also the size the list starts with, so a new smallest size put at the front
 * changes what reception sees on arrival.
 */
const EXPIRATIONS_PAGE_SIZES = [5, 10, 20, 50];

const NOUNS = { singular: 'socio', plural: 'socios' };

/**
 * Owns the notice dialog and leaves the states of the read to `Expirations`. The rows get only
 * `writeTo`, so a refresh that removes a row leaves the open draft alone.
 */
export function ExpirationsList({ read }: { read: Read<ExpiringMember[]> }) {
  const { writeTo, noticeDialog } = useMemberNotice('reception.expirations.notify');
  // The dialog stays whatever becomes of the list: a notice that is being written must not go with the row.
  return (
    <>
      <Expirations read={read} writeTo={writeTo} />
      {noticeDialog}
    </>
  );
}

interface ExpirationsProps {
  read: Read<ExpiringMember[]>;
  writeTo: WriteTo;
}

/**
 * Settles error, waiting and empty first, so the next component can count on at least one member.
 */
function Expirations({ read, writeTo }: ExpirationsProps) {
  if (read.error) return <ReadFailure what="los vencimientos" read={read} />;
  if (!read.data) return <LoadingSpinner text="Cargando vencimientos..." className="py-10" />;
  if (read.data.length === 0)
    return (
      <EmptyNotice
        icon={<CircleCheck aria-hidden />}
        title="No hay vencimientos pendientes"
        description="Todas las membresías están al día"
      />
    );
  // A component of its own because its hooks may not follow an early return. Its page and size
  // last only while it stays mounted: if the read fails or empties, the list starts again from the
  // initial size.
  return <ExpirationPages members={read.data} writeTo={writeTo} />;
}

/**
 * Draws one page of rows, but reckons the summary from the whole list.
 */
function ExpirationPages({
  members,
  writeTo,
}: Pick<ExpirationsProps, 'writeTo'> & { members: readonly ExpiringMember[] }) {
  // Marks the start of the list, for the scroll after a change of page.
  const top = useRef<HTMLDivElement>(null);
  // Asked once for the whole list, as the reason does not depend on the member; each renew button
  // receives the same one.
  const noSaleReason = useNoSaleReason();
  // The paginator keeps the page and cuts out `visibles`. What is not named here travels on in
  // `page` straight to `PaginadorDeLista`, so the two must agree on those props.
  const { visibles, irAPagina, cambiarTamano, ...page } = usePaginadorDeLista(members, {
    tamanoInicial: EXPIRATIONS_PAGE_SIZES[0]!,
    alCambiarDePagina() {
      // `top` is measured from the edge of the viewport: -300 means that the list starts above
      // what is seen, so the new page scrolls into view, while 120 leaves the screen still.
      // Without an element it counts as 0, which does not scroll either.
      const isAbove = (top.current?.getBoundingClientRect().top ?? 0) < 0;
      if (isAbove) top.current?.scrollIntoView({ behavior: 'smooth' });
    },
  });
  // Counts over all members, not just the visible page: of 12 members with 5 critical, the summary
  // says 5 and 7 even while 5 rows show. Every other status falls into the second figure, just as
  // the badge in the row treats it.
  const critical = members.filter(({ status }) => status === 'crítico').length;

  // The outer element carries the ref, and its scroll margin leaves a little air above the list
  // when a page change scrolls to it. In each row the notice and the renewal have separate
  // permissions, so a user may see one button without the other. The notice draft is built from
  // the plan and the days remaining, the same values that the row shows.
  return (
    <div ref={top} className="flex scroll-mt-4 flex-col gap-3">
      <ReceptionList label="Vencimientos">
        {visibles.map(({ id, memberId, userId, member, plan, daysRemaining, status, membershipStatus }) => (
          <ReceptionRow
            key={id}
            lead={
              <MemberAvatar foto={member.avatar} nombre={member.name} iniciales={member.initials} className="size-8" />
            }
            title={member.name}
            badges={
              <>
                {status === 'crítico' ? <Badge color="red">Crítico</Badge> : <Badge color="yellow">Próximo</Badge>}
                <FrozenBadge member={{ membershipStatus }} />
              </>
            }
            details={
              <>
                <span>{planLabel(plan)}</span>
                <span aria-hidden>·</span>
                <span>{expiryDayLabel(daysRemaining)}</span>
              </>
            }
            end={
              <>
                <PermissionGuard access="reception.expirations.notify">
                  <IconButton
                    title="Escribir aviso"
                    label={`Escribir aviso a ${member.name}`}
                    icon={<Bell aria-hidden />}
                    onClick={() => writeTo({ memberId, userId, ...member }, expiryNoticeSeed(plan, daysRemaining))}
                  />
                </PermissionGuard>
                <PermissionGuard access="members.renew">
                  <Button
                    variant="neutral"
                    size="small"
                    linkTo={ROUTES.MEMBERS.RENEW(memberId)}
                    disabledReason={noSaleReason}
                    aria-label={`Renovar a ${member.name}`}
                  >
                    Renovar
                  </Button>
                </PermissionGuard>
              </>
            }
          />
        ))}
      </ReceptionList>
      <PaginadorDeLista
        {...page}
        opcionesDeTamano={EXPIRATIONS_PAGE_SIZES}
        onPagina={irAPagina}
        onTamano={cambiarTamano}
        sustantivo={NOUNS}
      />
      <section
        aria-label="Resumen de Vencimientos"
        className="flex flex-wrap items-baseline gap-x-6 gap-y-1 rounded-control bg-recessed px-3 py-2 text-sm"
      >
        <h3 className="flex-1 font-medium">Resumen de Vencimientos</h3>
        <p className="text-secondary">
          <b className="font-semibold text-danger tabular-nums">{critical}</b> Críticos
        </p>
        <p className="text-secondary">
          <b className="font-semibold text-warning tabular-nums">{members.length - critical}</b> Próximos
        </p>
      </section>
    </div>
  );
}
