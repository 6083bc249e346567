/** Chooses the plan that a member buys. The member is chosen in the cart. */
import { Check, Medal } from 'lucide-react';
import { type KeyboardEvent, useState } from 'react';
import { flushSync } from 'react-dom';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { EmptyNotice, FailedNotice } from '@/common/ui/feedback/data-view';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { toast } from '@/common/ui/feedback/toast';
import { FORM_DIALOG_CLASS, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { Dialog, DialogCancel, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';
import type { MembershipPlan } from '@/features/plans/public/membership-plans';
import { durationLabel } from '@/features/plans/public/plan-duration';
import { useActiveMembershipPlans } from '@/features/plans/public/use-membership-plans';
import { cartMoney } from '@/features/sales/cart/public/cart-money';

interface MembershipPickerDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** False when the plan couldn't go into the cart; the cashier then knows why and may try again. */
  onSelectMembership: (plan: MembershipPlan) => Promise<boolean>;
  /** A plan was added with Enter. The dialog is closed, and the focus may move on. */
  onDone: () => void;
}

/**
 * Two paths lead to `add`: the footer's button, and Enter on a plan that is already chosen. Only
 * the second passes `onDone`, so the focus is handed on just for those who work with the keyboard.
 * Plans that are already loaded take precedence over an error, so a failed refetch doesn't remove
 * a list in use.
 */
export function MembershipPickerDialog({
  open,
  onOpenChange,
  onSelectMembership,
  onDone,
}: MembershipPickerDialogProps) {
  // The id rather than the plan, so that a refetched list supplies the current name and price.
  const [chosenId, setChosenId] = useState<string | null>(null);
  const [isAdding, setIsAdding] = useState(false);
  // Enabled only while the dialog is open, as the component itself may stay mounted when it's
  // closed.
  const { data: plans, error, isFetching, refetch } = useActiveMembershipPlans({ enabled: open });
  // Undefined when nothing is chosen or when the chosen plan is no longer in the list; the button
  // then gives its reason instead of adding.
  const chosen = plans?.find(({ id }) => id === chosenId);

  // Closes the dialog only after the plan has gone into the cart. A refusal or an error leaves it
  // open with the same plan chosen, ready for another try.
  const add = async (plan: MembershipPlan, onAdded?: () => void) => {
    // Adding may wait for the branch's taxes; a second press meanwhile must not add the plan twice.
    if (isAdding) return;
    setIsAdding(true);
    try {
      // A refusal shows no message here, since `onSelectMembership` has that task. The `finally`
      // below still runs and frees the button.
      if (!(await onSelectMembership(plan))) return;
      // Otherwise the next opening would start with this plan chosen, and one Enter would add it.
      setChosenId(null);
      // Makes React render the closed state before the next line. Without it the update would
      // wait, and `onAdded` would move the focus while the dialog was still rendered as open.
      flushSync(() => onOpenChange(false));
      onAdded?.();
    } catch (error) {
      console.error('Error adding a membership to the cart:', error);
      toast.error('Error al verificar inscripción');
    } finally {
      // Runs after success, refusal and error alike; if it were skipped, the guard at the top
      // would block every later attempt.
      setIsAdding(false);
    }
  };

  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className={FORM_DIALOG_CLASS}>
        <FormDialogHeader
          title={
            <span className="flex items-center gap-2">
              <Medal aria-hidden className="size-4 text-secondary" />
              Agregar Membresía
            </span>
          }
          description="Selecciona un plan de membresía para agregar al carrito. El cliente deberá ser seleccionado antes de completar la venta."
        />
        <div className="flex min-h-40 flex-col overflow-y-auto px-6 pt-1 pb-5">
          {plans ? (
            <PlanList
              plans={plans}
              chosenId={chosenId}
              onChoose={setChosenId}
              onConfirm={(plan) => void add(plan, onDone)}
            />
          ) : error ? (
            <FailedNotice
              what="las membresías"
              message="Por favor, intenta de nuevo más tarde."
              retry={() => void refetch()}
              retrying={isFetching}
            />
          ) : (
            <LoadingSpinner text="Cargando membresías..." className="m-auto" />
          )}
        </div>
        <DialogFooter>
          <DialogCancel onClick={() => setChosenId(null)} />
          <Button
            disabledReason={!chosen && 'Selecciona un plan de membresía'}
            isLoading={isAdding}
            onClick={() => chosen && void add(chosen)}
          >
            {isAdding ? 'Verificando...' : 'Agregar al Carrito'}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

interface PlanListProps {
  plans: readonly MembershipPlan[];
  chosenId: string | null;
  onChoose: (planId: string) => void;
  /** Enter on the chosen plan. */
  onConfirm: (plan: MembershipPlan) => void;
}

/**
 * Moves the focus between plans without choosing one. At either end there is no sibling, and for
 * other keys the lookup finds nothing; both return before `preventDefault`, so the key keeps its
 * usual effect. When the focus does move, the list must not scroll as well.
 */
function moveFocus(event: KeyboardEvent) {
  const item = (event.target as HTMLElement).closest('li');
  const next = { ArrowDown: item?.nextElementSibling, ArrowUp: item?.previousElementSibling }[event.key];
  if (!next) return;
  next.querySelector('button')?.focus();
  event.preventDefault();
}

/**
 * The focus starts on the chosen plan, or on the first when none is chosen, so the arrow keys work
 * at once.
 */
function PlanList({ plans, chosenId, onChoose, onConfirm }: PlanListProps) {
  if (plans.length === 0)
    return (
      <EmptyNotice
        title="No hay membresías disponibles"
        description="Configura planes de membresía en el módulo de administración."
      />
    );
  return (
    <ul aria-label="Planes" className="flex flex-col gap-2">
      {plans.map((plan, at) => {
        // A description that is empty or null leaves just the days. From 365 days on the badge has
        // the default colour; a plan of 30 days gets blue.
        const { id, name, description, durationDays, price } = plan;
        const isChosen = id === chosenId;
        return (
          <li key={id}>
            <button
              type="button"
              autoFocus={chosenId === null ? at === 0 : isChosen}
              aria-pressed={isChosen}
              onClick={() => onChoose(id)}
              onKeyDown={(event) => {
                moveFocus(event);
                // The first Enter on a plan passes through and becomes the button's click, which
                // chooses it; a second one confirms. `repeat` keeps an Enter that is held down
                // from doing both.
                if (event.key !== 'Enter' || event.repeat || !isChosen) return;
                // Stops the click that Enter would also cause, which would choose the plan again
                // while it's being added.
                event.preventDefault();
                onConfirm(plan);
              }}
              className={mergeClassNames(
                'flex w-full items-center gap-3 rounded-control border border-line bg-control px-3 py-2 text-left hover:bg-hovered',
                isChosen && 'border-accent-tone bg-accent-soft hover:bg-accent-soft',
              )}
            >
              <span className="min-w-0 flex-1">
                <span className="flex items-center gap-2">
                  <span className="truncate text-base font-medium">{name}</span>
                  <Badge color={durationDays >= 365 ? 'default' : 'blue'}>{durationLabel(durationDays)}</Badge>
                </span>
                <span className="line-clamp-2 text-sm text-secondary">
                  {durationDays} días{description && ` · ${description}`}
                </span>
              </span>
              <span className="font-display text-lg font-semibold tabular-nums">{cartMoney(price)}</span>
              <Check aria-hidden className={`size-4 text-accent-tone ${isChosen ? '' : 'invisible'}`} />
            </button>
          </li>
        );
      })}
    </ul>
  );
}
