/** The plans on sale, of which one goes with the member to the point of sale. */
import { Check, ShoppingCart } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import { useNoSaleReason } from '@/common/access-guards/use-no-sale-reason';
import { formatMoney } from '@/common/money/money-display';
import { handOffToPos } from '@/common/pos-hand-off';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { Button } from '@/common/ui/controls/button';
import { CancelButton } from '@/common/ui/controls/cancel-button';
import { Badge } from '@/common/ui/display/badge';
import { Card, CardDescription, CardFooter, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { Notice } from '@/common/ui/feedback/notice';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { memberDisplayName, type MemberRecord } from '@/features/members/records/public/member-record';
import type { MembershipPlan } from '@/features/plans/public/membership-plans';
import { durationLabel } from '@/features/plans/public/plan-duration';
import { useActiveMembershipPlans } from '@/features/plans/public/use-membership-plans';

const TO_POS = 'Ir al Punto de Venta';

/**
 * Lets a plan be chosen and leaves the sale to another page: submitting passes the member and the
 * plan to `handOffToPos`, then navigates. Nothing is saved to the member here.
 */
export function PlanChoice({ member }: { member: MemberRecord }) {
  const navigate = useAppNavigate();
  const noSaleReason = useNoSaleReason();
  const { data: plans, error, refetch } = useActiveMembershipPlans();
  // Null until a tile is chosen, so the member's current plan applies as soon as the plans arrive.
  // The id is kept, not the plan, so a reloaded list supplies the name and price it has then. A
  // current plan that is missing from the active ones selects nothing.
  const [chosenId, setChosenId] = useState<string | null>(null);
  // A member keeps their plan unless another one is chosen.
  const selected = plans?.find(({ id }) => id === (chosenId ?? member.currentMembershipId));

  const goToPos = (event: FormEvent) => {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    if (!selected) return;
    // Both hand-overs come before `navigate`, so that they are in place when the point of sale
    // opens. A member without a user id is handed over with ''.
    handOffToPos('pos_preselected_member', {
      memberId: member.id,
      userId: member.userId ?? '',
      memberName: memberDisplayName(member),
      needsMembership: true,
    });
    // Copies the plan's values as they are listed now, such as 549.5 for 30 days; a missing
    // description becomes ''.
    handOffToPos('pos_preselected_membership', {
      membershipId: selected.id,
      membershipName: selected.name,
      price: selected.price,
      durationDays: selected.durationDays,
      description: selected.description ?? '',
    });
    navigate(ROUTES.SALES.LIST);
  };

  // Plans at hand stay visible even beside an error, since the error notice needs `plans` to be
  // missing; with neither plans nor error the list counts as loading. `plan === selected` can
  // compare objects because `selected` comes from the same array. `noSaleReason` takes effect
  // through the button: while disabled it stops Enter as well, so it must stay the form's submit
  // button.
  return (
    <form onSubmit={goToPos} className="flex flex-col lg:max-h-full lg:min-h-0">
      <Card className="lg:min-h-0">
        <CardHeader>
          <CardTitle id="plans">Planes de Membresía</CardTitle>
          <CardDescription>Selecciona un plan y continúa al Punto de Venta para completar el pago</CardDescription>
        </CardHeader>
        <div
          role="radiogroup"
          aria-labelledby="plans"
          className="grid min-h-24 grid-cols-[repeat(auto-fill,minmax(15rem,1fr))] gap-2 overflow-y-auto p-4"
        >
          {plans?.map((plan) => (
            <PlanTile
              key={plan.id}
              plan={plan}
              isCurrent={plan.id === member.currentMembershipId}
              isSelected={plan === selected}
              onSelect={() => setChosenId(plan.id)}
            />
          ))}
          {plans?.length === 0 && <Notice className="col-span-full" title="No hay membresías disponibles" />}
          {!plans && error && (
            <Notice
              className="col-span-full"
              title="Error al cargar las membresías. Por favor, intenta de nuevo."
              action={<RetryButton onClick={() => void refetch()} />}
            />
          )}
          {!plans && !error && <LoadingSpinner text="Cargando membresías..." className="col-span-full" />}
        </div>
        {selected && (
          <Alert title="Completa el pago en el Punto de Venta" className="mx-4 mb-4">
            Al hacer clic en "{TO_POS}", serás redirigido con el socio y la membresía seleccionada pre-cargados. Ahí
            podrás agregar más productos si es necesario y completar el pago.
          </Alert>
        )}
        <CardFooter className="justify-end py-3">
          <CancelButton linkTo={ROUTES.MEMBERS.DETAIL(member.id)} />
          <Button
            type="submit"
            disabledReason={noSaleReason || (!selected && 'Elige un plan para continuar')}
            icon={<ShoppingCart aria-hidden />}
          >
            {TO_POS}
          </Button>
        </CardFooter>
      </Card>
    </form>
  );
}

/**
 * The radios share the name `plan`, which makes them one group for the browser: the arrow keys
 * move the choice and call `onSelect`. The radio itself is drawn without appearance, and the label
 * takes its colours from `has-checked` and its outline from `has-focus-visible`, so the input must
 * stay inside the label.
 */
interface PlanTileProps {
  plan: MembershipPlan;
  /**
   * Independent of `isSelected`: the current plan bears its badge even when another is chosen, and
   * the check mark is left to a chosen plan that isn't the current one.
   */
  isCurrent: boolean;
  /**
   * Also takes the focus when the tile is mounted, so the arrows and Enter work at once for a
   * member whose plan is on sale.
   */
  isSelected: boolean;
  onSelect: () => void;
}

/** A radio button: the arrows choose, and Enter goes on. */
const PlanTile = ({ plan, isCurrent, isSelected, onSelect }: PlanTileProps) => (
  <label className="relative flex cursor-pointer flex-col gap-1 rounded-control border border-line bg-control px-3 py-2.5 hover:bg-hovered has-checked:border-accent-tone has-checked:bg-accent-soft has-focus-visible:outline-2 has-focus-visible:outline-offset-1 has-focus-visible:outline-accent-tone">
    <input
      type="radio"
      name="plan"
      autoFocus={isSelected}
      checked={isSelected}
      onChange={onSelect}
      className="absolute top-3 right-3 size-4 appearance-none outline-none"
    />
    <span className="flex items-center gap-2">
      <span className="min-w-0 flex-1 truncate text-base font-medium" title={plan.name}>
        {plan.name}
      </span>
      {isCurrent && <Badge color="blue">Actual</Badge>}
      {isSelected && !isCurrent && <Check aria-hidden className="size-4 text-accent-tone" />}
    </span>
    <span className="line-clamp-2 text-sm text-secondary">{plan.description}</span>
    <span className="mt-auto flex items-baseline gap-2 text-sm text-secondary">
      <Badge>{durationLabel(plan.durationDays)}</Badge>
      {plan.durationDays} días
      <span className="ml-auto font-display text-lg font-semibold text-main tabular-nums">
        {formatMoney(plan.price)}
      </span>
    </span>
  </label>
);
