/** On a member's page: the companies at which the member is accredited. */
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { ROUTES } from '@/common/routing/routes';
import { Button } from '@/common/ui/controls/button';
import { PageLink } from '@/common/ui/controls/page-link';
import { Badge } from '@/common/ui/display/badge';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { DataView } from '@/common/ui/feedback/data-view';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { AccreditationStatusBadge, VerificationExpiryBadge } from '../agreement-badges';
import { reportOutcome } from '../report-outcome';
import { useRevokeAccreditation } from './use-accreditation-changes';
import { type MemberAccreditationRow, useMemberCorporateAgreements } from './use-accreditations';
import { VerifyMemberDialog } from './verify-member-dialog';

/**
 * Lists the member's links and opens two dialogs over them, one to accredit or verify again and
 * one to revoke. Each dialog hook keeps the subject that its `show` received, and the dialogs at
 * the end of the card read it from there. Nothing is passed back to the list after a change: the
 * links are a live read, so a written change arrives through it. A revoked link can still be
 * verified again, but offers no second revocation.
 */
export function MemberAgreementsCard({ memberId, memberName }: { memberId: string; memberName: string }) {
  const links = useMemberCorporateAgreements(memberId);
  // The same access decides on the header button, the buttons of each row and whether an empty
  // card is worth showing.
  const canAccredit = usePermissionGuard({ access: 'members.detail.agreements' }).hasAccess;
  // The subject may be null, which means a new accreditation. A row makes the dialog verify that
  // link again, because the subject is passed on as its `link`.
  const verifying = useDialogFor<MemberAccreditationRow | null>();
  // Has no null subject: the confirmation is opened only from a row, and that is what the `!` on
  // the subject in `onConfirm` relies on.
  const revoking = useDialogFor<MemberAccreditationRow>();
  const revocation = useRevokeAccreditation();

  // Hands the work to `reportOutcome` together with the text for a failure. The confirmation
  // discards the promise, so the result reaches the user through that report alone.
  const revoke = (id: string) =>
    reportOutcome(async () => {
      // Awaited so that a rejected write skips the success text below. The reason is null because
      // this card does not ask for one.
      await revocation.mutateAsync({ id, reason: null });
      return 'Acreditación revocada';
    }, 'No se pudo revocar');

  // Hides the card only once the links are known to be none and the user could not add one. During
  // loading `data` is undefined, so the card stays and `DataView` shows the state of the read. The
  // return must remain below the hooks, which have to run on every render.
  if (!canAccredit && links.data?.length === 0) return null;
  return (
    <Card aria-label="Convenio empresarial">
      <CardHeader className="items-center justify-between">
        <CardTitle>Convenio empresarial</CardTitle>
        <PermissionGuard access="members.detail.agreements">
          <Button variant="neutral" size="small" onClick={() => verifying.show(null)}>
            Acreditar
          </Button>
        </PermissionGuard>
      </CardHeader>
      <CardContent className="pt-2">
        <DataView
          read={links}
          what="sus convenios"
          empty={
            <p className="text-sm text-secondary">
              Este socio no pertenece a ninguna empresa con convenio. Si trae credencial, acredítalo aquí y el descuento
              aparecerá solo en caja.
            </p>
          }
        >
          {(rows) => (
            <ul className="divide-y divide-line">
              {rows.map((link) => (
                <li key={link.id} className="flex flex-wrap items-center gap-x-3 gap-y-1 py-2 last:pb-0">
                  <Accreditation link={link} />
                  {canAccredit && (
                    <div className="flex gap-1">
                      <Button variant="neutral" size="small" onClick={() => verifying.show(link)}>
                        Revalidar
                      </Button>
                      {link.status !== 'REVOKED' && (
                        <Button variant="danger" text size="small" onClick={() => revoking.show(link)}>
                          Revocar
                        </Button>
                      )}
                    </div>
                  )}
                </li>
              ))}
            </ul>
          )}
        </DataView>
      </CardContent>
      <VerifyMemberDialog {...verifying.dialog} socio={{ memberId, nombre: memberName }} link={verifying.subject} />
      <ConfirmDialog
        {...revoking.dialog}
        title="Revocar acreditación"
        description={`${memberName} deja de pertenecer a «${revoking.subject?.agreementName}» y de contar para su tramo. Queda el registro de que estuvo acreditado; las ventas ya cobradas no se tocan.`}
        actionLabel="Revocar"
        variant="danger"
        onConfirm={() => void revoke(revoking.subject!.id)}
      />
    </Card>
  );
}

/**
 * Shows the state of the link and that of its agreement side by side, because they change apart: a
 * link can be active while its agreement is switched off. The expiry comes already worked out in
 * the row.
 */
function Accreditation({ link }: { link: MemberAccreditationRow }) {
  return (
    <div className="min-w-48 flex-1">
      <div className="flex flex-wrap items-center gap-x-2">
        <PageLink href={ROUTES.CORPORATE_AGREEMENTS.DETAIL(link.agreementId)} className="font-medium hover:underline">
          {link.agreementName}
        </PageLink>
        <AccreditationStatusBadge status={link.status} />
        {!link.agreementIsActive && <Badge color="orange">convenio inactivo</Badge>}
      </div>
      <div className="flex flex-wrap items-center gap-x-2 text-sm text-secondary">
        {link.employeeNumber && <span>Nº {link.employeeNumber}</span>}
        <VerificationExpiryBadge state={link.expiryState} days={link.daysUntilExpiry} />
      </div>
    </div>
  );
}
