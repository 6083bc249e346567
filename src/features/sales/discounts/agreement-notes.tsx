/** What the cashier should know of the member's corporate agreement, other than its offer. */
import { Building2 } from 'lucide-react';
import { useState } from 'react';
import type { CartDiscount } from '@/common/rules/discounts/cart-discount';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { VerifyMemberDialog } from '@/features/engagement/agreements/public/verify-member-dialog';
import { availableText } from './discount-texts';
import type { DiscountedSale } from './discounted-sale';
import type { CorporateBenefit } from './use-corporate-benefit';

interface AgreementNotesProps {
  sale: DiscountedSale;
  corporate: CorporateBenefit;
  applied: CartDiscount | null;
}

/**
 * Shows at most one of the first two notes: the reason why the agreement gives nothing, or the
 * offer to accredit the member. Both need a sale without a discount. The state hook stands before
 * the early return because hooks must run on every render, also without a member.
 */
export function AgreementNotes({ sale: { client, disabled }, corporate, applied }: AgreementNotesProps) {
  const [isAccrediting, setIsAccrediting] = useState(false);
  const { candidate, reason, isLoading, error } = corporate;
  if (!client?.memberId) return null;
  // True only once the lookup has ended without an error, so a slow or failed read doesn't pass
  // for a member without an agreement.
  const hasNoAgreement = !candidate && !reason && !isLoading && !error;
  // Explains why the agreement was not used. With 50 from the agreement and 80 applied the note
  // appears; with 80 against 80, or when the applied discount is the corporate one, it doesn't.
  const givesLess =
    applied && candidate && applied.type !== 'CORPORATE' && candidate.calculatedAmount < applied.calculatedAmount;
  return (
    <>
      {!applied && reason && (
        <Alert title="Convenio empresarial" className="gap-2 px-2 py-1.5">
          {reason.message}
        </Alert>
      )}
      {!applied && hasNoAgreement && (
        <Button
          variant="neutral"
          size="small"
          outline
          icon={<Building2 aria-hidden />}
          disabled={disabled}
          onClick={() => setIsAccrediting(true)}
          className="h-auto border-dashed py-1 whitespace-normal"
        >
          <span>
            ¿Viene de una empresa con convenio?{' '}
            <span className="whitespace-nowrap text-accent-tone">Acreditar ahora</span>
          </span>
        </Button>
      )}
      {givesLess && (
        <p className="text-xs text-secondary">{availableText(candidate)} — el descuento aplicado da más.</p>
      )}
      <VerifyMemberDialog
        open={isAccrediting}
        onOpenChange={setIsAccrediting}
        socio={{ memberId: client.memberId, nombre: client.name || 'este socio' }}
      />
    </>
  );
}
