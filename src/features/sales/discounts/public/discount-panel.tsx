/** The cart's "Descuentos" section: where a discount is found, applied, explained and removed. */
import { useRef, useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { type CartDiscount, employeePercentage } from '@/common/rules/discounts/cart-discount';
import { Accordion, AccordionContent, AccordionItem, AccordionTrigger } from '@/common/ui/controls/accordion';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { AgreementNotes } from '../agreement-notes';
import { AppliedDiscountCard, EligibilityBreakdown } from '../applied-discount-card';
import { CouponEntry } from '../coupon-entry';
import { amountText } from '../discount-texts';
import { ManualDiscount } from '../manual-discount';
import { DiscountOffersList } from '../offers-list';
import type { AppliedDiscount } from './use-applied-discount';

/**
 * The accordion takes a list of open values. With one section that list is either this value alone
 * or empty, which the panel keeps as a boolean.
 */
const SECTION = 'discounts';

/** Opens whenever `subject` becomes something else, unless that is nothing. The cashier may close it again. */
function useOpensFor(subject: string) {
  // Starts open when there is a subject already, as when the panel is mounted with a member
  // chosen.
  const [isOpen, setIsOpen] = useState(subject !== '');
  const [openedFor, setOpenedFor] = useState(subject);
  // Setting state while rendering makes React render again before it paints, so the section is
  // never seen closed for a new subject. `openedFor` must be set in the same step, or this would
  // repeat without end.
  if (openedFor !== subject) {
    setOpenedFor(subject);
    // A subject that becomes empty leaves the section as it is but is still remembered, so the
    // same member chosen again opens it again.
    if (subject !== '') setIsOpen(true);
  }
  return [isOpen, setIsOpen] as const;
}

export function DiscountPanel({ discount }: { discount: AppliedDiscount }) {
  const { sale, applied, corporate, offers, isLoadingOffers, failedRead } = discount;
  const { lines, client, disabled } = sale;
  // Decides both the hint in the header and whether the manual form is offered.
  const allowsManual = usePermissionGuard({ accion: 'descuentoManual' }).hasAccess;
  // Both ids make one subject. Member "m1" gives "m1"; applying "d7" gives "m1d7" and opens the
  // section; removing it gives "m1", which is a change too and opens it again. A client without a
  // membership id adds nothing.
  const [isOpen, setIsOpen] = useOpensFor((client?.memberId ?? '') + (applied?.id ?? ''));
  const staffPercentage = employeePercentage(discount.employeeInfo);

  // The control that applies or removes a discount leaves with the change, and must not take the focus with it.
  const header = useRef<HTMLButtonElement>(null);
  const section = useRef<HTMLDivElement>(null);
  // Wraps a change of the discount, with its arguments untouched, so that the focus goes to the
  // section's header first.
  const thenToHeader =
    <Args extends unknown[]>(change: (...args: Args) => void) =>
    (...args: Args) => {
      // A focus outside the section is left alone: a coupon's answer may arrive while the cashier
      // already types elsewhere. The body as active element means that no control holds the focus,
      // so the header may take it.
      const focused = document.activeElement;
      if (focused === document.body || section.current?.contains(focused)) header.current?.focus();
      change(...args);
    };
  // Shared by the coupon box, the offers and the manual form. The employee card and the removal
  // wrap their own callbacks.
  const apply = thenToHeader((chosen: CartDiscount) => discount.onApplyDiscount(chosen));

  // An applied discount hides the offers, the employee card and the manual form. The coupon box
  // goes only when the applied one is itself a coupon, so a coupon can replace another discount
  // without removing it first.
  return (
    <Accordion ref={section} value={isOpen ? [SECTION] : []} onValueChange={(open) => setIsOpen(open.length > 0)}>
      <AccordionItem value={SECTION}>
        <AccordionTrigger ref={header} className="gap-2 py-1.5 text-sm">
          <span className="flex-1">Descuentos</span>
          {applied ? (
            <span className="text-success tabular-nums">{amountText(applied)}</span>
          ) : (
            <span className="font-normal text-secondary">
              {allowsManual ? 'Cupón, convenio o manual' : 'Cupón o convenio'}
            </span>
          )}
        </AccordionTrigger>
        <AccordionContent className="flex flex-col gap-1.5 p-0.5 pt-1 pb-2">
          {applied?.type !== 'COUPON' && <CouponEntry sale={sale} onApply={apply} />}
          {!applied && <DiscountOffersList sale={sale} offers={offers} onApply={apply} />}
          {!applied && isLoadingOffers && <LoadingSpinner size="sm" />}
          {!applied && failedRead && <OffersUnreadNotice retry={() => void failedRead.refetch()} />}
          <AgreementNotes sale={sale} corporate={corporate} applied={applied} />
          {!applied && staffPercentage > 0 && (
            <EmployeeCard
              percentage={staffPercentage}
              isForCart={discount.isStaffDiscountForCart}
              disabled={disabled}
              onApply={thenToHeader(discount.onApplyEmployeeDiscount)}
            />
          )}
          {applied && (
            <>
              <AppliedDiscountCard
                discount={applied}
                disabled={disabled}
                onClear={thenToHeader(discount.onClearDiscount)}
              />
              <EligibilityBreakdown discount={applied} lines={lines} />
            </>
          )}
          {!applied && allowsManual && <ManualDiscount sale={sale} onApply={apply} />}
        </AccordionContent>
      </AccordionItem>
    </Accordion>
  );
}

/**
 * Stands beside the offers that could be read, since one failed read doesn't empty the list. The
 * button repeats only the failed read.
 */
const OffersUnreadNotice = ({ retry }: { retry: () => void }) => (
  <Alert kind="danger" className="gap-2 px-2 py-1.5" action={<RetryButton onClick={retry} />}>
    No se pudieron leer todos los descuentos.
  </Alert>
);

interface EmployeeCardProps {
  /**
   * Shown as it is before the "%". The panel renders the card only when this is above 0.
   */
  percentage: number;
  /** Whether it takes anything off the present lines. */
  isForCart: boolean;
  disabled: boolean;
  onApply: () => void;
}

/**
 * The button stays enabled when nothing in the cart qualifies: `onApplyEmployeeDiscount` then
 * applies nothing and says so in a toast.
 */
const EmployeeCard = ({ percentage, isForCart, disabled, onApply }: EmployeeCardProps) => (
  <div
    role="group"
    aria-label="Descuento empleado"
    className="flex items-center justify-between gap-2 rounded-control border border-line px-2 py-1"
  >
    <div>
      <p className="font-medium">Descuento empleado</p>
      <p className="text-xs text-secondary">
        {percentage}% disponible{!isForCart && ', pero no para lo que hay en el carrito'}
      </p>
    </div>
    <Button size="small" outline disabled={disabled} onClick={onApply}>
      Aplicar
    </Button>
  </div>
);
