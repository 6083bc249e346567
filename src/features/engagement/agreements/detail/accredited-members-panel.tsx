/** Everybody who is or was accredited in an agreement, newest first. */
import { BadgeCheck, Ban, CirclePause, Trash2, UserPlus, Users } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { combineReads } from '@/common/async/read';
import { type RowActionGroups, RowActionsMenu } from '@/common/data-table/row-actions-menu';
import { countOf } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { Card, CardDescription, CardFooter, CardHeader, CardTitle } from '@/common/ui/display/card';
import { DataView } from '@/common/ui/feedback/data-view';
import { SkeletonRows } from '@/common/ui/feedback/skeleton';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { PaginadorDeLista } from '@/common/ui/lists/list-paginator';
import { CellText, Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { pageWindow } from '@/common/ui/lists/use-list-paginator';
import type { CorporateAgreement } from '@main/powersync/tables/row-types';
import { AccreditationStatusBadge, VerificationExpiryBadge } from '../agreement-badges';
import {
  type AgreementAccreditationRow,
  useAgreementAccreditations,
  useAgreementLinkCount,
} from '../public/use-accreditations';
import { VerifyMemberDialog } from '../public/verify-member-dialog';
import { useWithdrawal, type WithdrawalKind } from './use-withdrawal';

/**
 * Reverifying opens the same dialog as a new accreditation. The other kinds go through
 * useWithdrawal, which asks first.
 */
type LinkAction = WithdrawalKind | 'reverify';

/**
 * The first size is the one a list starts with, and also the limit above which the paginator
 * appears. That limit doesn't follow the chosen size: with 40 links and a size of 50 the paginator
 * stays, so the user can go back to 25.
 */
const PAGE_SIZES = [25, 50, 100];

const NOBODY = {
  icon: <Users aria-hidden />,
  title: 'Todavía no hay socios acreditados',
  description:
    'Recepción acredita a cada empleado y verifica que trabaja ahí. El conteo de acreditados es lo que activa los tramos.',
};

/**
 * An entry whose condition fails is false instead of an action. An active link offers all of them,
 * a suspended one can't be suspended again, and a revoked one can just be reverified or removed.
 */
const actionsOf = ({ status }: AgreementAccreditationRow): RowActionGroups<LinkAction> => [
  [
    { action: 'reverify', label: 'Revalidar', Icon: BadgeCheck },
    status === 'ACTIVE' && { action: 'suspend', label: 'Suspender', Icon: CirclePause },
  ],
  [
    status !== 'REVOKED' && { action: 'revoke', label: 'Revocar', Icon: Ban, isDestructive: true },
    { action: 'unlink', label: 'Quitar', Icon: Trash2, isDestructive: true },
  ],
];

/**
 * The count and one page of links are read apart and shown together through combineReads. The
 * count decides whether the panel is empty and feeds the paginator, as the links on hand are at
 * most one page. Actions on a row go through act, either to the verification dialog or to the
 * withdrawal's confirmation.
 */
export function AccreditedMembersPanel({ agreement }: { agreement: CorporateAgreement }) {
  // Pages count from 0. A change of size goes back to page 0, because the old page number would
  // point at other rows or beyond the end.
  const [{ page, size }, setPaging] = useState({ page: 0, size: PAGE_SIZES[0]! });
  const total = useAgreementLinkCount(agreement.id);
  // Until the count is known it stands at 0. The links are then read from this window's start, so
  // the rows and the paginator agree on what is shown.
  const shown = pageWindow(total.data ?? 0, page, size);
  const links = useAgreementAccreditations(agreement.id, size, shown.inicio);
  // The same key as the guard around the "Acreditar socio" button, so the row actions and that
  // button come and go together.
  const canAccredit = usePermissionGuard({ access: 'corporate_agreements.detail.accredit' }).hasAccess;
  // Opened with null it accredits somebody new, and opened with a link it verifies that link
  // again.
  const verifying = useDialogFor<AgreementAccreditationRow | null>();
  // The confirmation has to be rendered below, or ask would have nowhere to put its question.
  const { ask, confirmation } = useWithdrawal();

  // The link goes along with the action, so the dialogs work on the row that was clicked.
  const act = (action: LinkAction, link: AgreementAccreditationRow) =>
    action === 'reverify' ? verifying.show(link) : ask({ kind: action, link });

  return (
    <Card aria-label="Socios acreditados" className="overflow-hidden">
      <CardHeader className="items-center pb-3">
        <div className="flex flex-1 flex-wrap items-baseline gap-x-3">
          <CardTitle>Socios acreditados</CardTitle>
          {total.data !== undefined && (
            <CardDescription>{countOf(total.data, 'vínculo', 'vínculos')} registrados</CardDescription>
          )}
        </div>
        <PermissionGuard access="corporate_agreements.detail.accredit">
          <Button icon={<UserPlus aria-hidden />} onClick={() => verifying.show(null)}>
            Acreditar socio
          </Button>
        </PermissionGuard>
      </CardHeader>
      <DataView
        read={combineReads({ total, links })}
        isEmpty={(read) => read.total === 0}
        what="los socios acreditados"
        loading={<SkeletonRows columns={4} />}
        empty={NOBODY}
      >
        {(read) => (
          <>
            <LinksTable links={read.links} onAction={canAccredit ? act : undefined} />
            {read.total > PAGE_SIZES[0]! && (
              <CardFooter>
                <PaginadorDeLista
                  {...shown}
                  total={read.total}
                  tamano={size}
                  opcionesDeTamano={PAGE_SIZES}
                  onPagina={(next) => setPaging({ page: next, size })}
                  onTamano={(next) => setPaging({ page: 0, size: next })}
                  sustantivo={{ singular: 'vínculo', plural: 'vínculos' }}
                  className="flex-1"
                />
              </CardFooter>
            )}
          </>
        )}
      </DataView>
      <VerifyMemberDialog {...verifying.dialog} agreement={agreement} link={verifying.subject} />
      {confirmation}
    </Card>
  );
}

interface LinksTableProps {
  links: readonly AgreementAccreditationRow[];
  /**
   * Undefined for those who may not accredit. The header and the rows both test it, so the actions
   * column disappears as a whole and the cells stay aligned.
   */
  onAction: ((action: LinkAction, link: AgreementAccreditationRow) => void) | undefined;
}

/**
 * Below the xl width the columns for number and state are hidden, and the verification cell takes
 * over the state when it isn't active. A revoked link then shows "Revocado" in place of its
 * expiry, and an active one shows its expiry alone. From xl on, the state has its column and the
 * expiry is shown for all.
 */
function LinksTable({ links, onAction }: LinksTableProps) {
  return (
    <Table>
      <TableHeader>
        <TableRow>
          <TableHead className="w-1/2">Socio</TableHead>
          {/* Both give way to the verification, which would be out of sight. */}
          <TableHead className="max-xl:hidden">Nº empleado</TableHead>
          <TableHead className="max-xl:hidden">Estado</TableHead>
          <TableHead>Verificación</TableHead>
          {onAction && (
            <TableHead pinned>
              <span className="sr-only">Acciones</span>
            </TableHead>
          )}
        </TableRow>
      </TableHeader>
      <TableBody>
        {links.map((link) => (
          <TableRow key={link.id}>
            <TableCell minWidth="11rem" className="font-medium">
              <CellText note={link.memberCode && `#${link.memberCode}`}>{link.memberName}</CellText>
            </TableCell>
            <TableCell className="text-secondary max-xl:hidden">{link.employeeNumber || '—'}</TableCell>
            <TableCell className="max-xl:hidden">
              <AccreditationStatusBadge status={link.status} />
            </TableCell>
            <TableCell>
              {/* Where the state has no column, one that ends the benefit stands here instead. */}
              {link.status !== 'ACTIVE' && (
                <span className="xl:hidden">
                  <AccreditationStatusBadge status={link.status} />
                </span>
              )}
              <span className={link.status === 'ACTIVE' ? undefined : 'max-xl:hidden'}>
                <VerificationExpiryBadge state={link.expiryState} days={link.daysUntilExpiry} />
              </span>
            </TableCell>
            {onAction && (
              <TableCell pinned className="text-right">
                <RowActionsMenu
                  label={`Acciones de ${link.memberName}`}
                  groups={actionsOf(link)}
                  onAction={(action) => onAction(action, link)}
                />
              </TableCell>
            )}
          </TableRow>
        ))}
      </TableBody>
    </Table>
  );
}
