/** The member, and perhaps their membership, whom another screen sent here to pay. */
import { useEffect } from 'react';
import { useGymContext } from '@/common/session/use-gym-context';
import { toast } from '@/common/ui/feedback/toast';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { usePosCartStore } from '@/features/sales/cart/public/cart-store';
import { addItem } from '@/features/sales/cart/public/change-cart';
import { useChargeInProgress } from '@/features/sales/cart/public/use-charge-runner';
import { visibleLines } from '@/features/sales/cart/public/visible-lines';
import { useBranchTaxRegime } from '@/features/settings/taxes/public/use-tax-regime';
import { endSilentEntry, type HandOff, isMembershipWaiting, isSilentEntry, takeHandOff } from './pos-hand-offs';
import { forgetHandedOverMember, useHandedOverMember } from './public/handed-over-member';
import { membershipLine } from './service-lines';

const LONG_NOTICE_MS = 6000;

/** `chooseMembership` opens the plans for a member who has none yet. */
export function useHandOff(isDrawerOpen: boolean, chooseMembership: () => void) {
  const preselectedMember = useHandedOverMember((state) => state.member);
  const { origen, rate } = useBranchTaxRegime(useGymContext().branchId);
  const isCharging = useChargeInProgress();

  // Kept in a ref so that the effect below calls the version with the current `rate` and
  // `chooseMembership`, without running again whenever one of them changes.
  const receive = useLatestRef(({ member, membership }: HandOff) => {
    const { memberName, needsMembership } = member;
    const lines = visibleLines();
    const hasMembership = lines.some(({ itemType }) => itemType === 'MEMBERSHIP');
    // A client left over from an empty cart doesn't count, and so can't stand in the way of the
    // new member.
    const client = lines.length > 0 ? usePosCartStore.getState().client : null;
    // With another client in the cart, a hand-off goes on only if it brings or needs a membership
    // and the cart holds none yet.
    if (client && client.userId !== member.userId) {
      // An appointment goes with the sale of whoever is being served.
      if (!membership && !needsMembership) return;
      // A sale gives all its memberships to one member.
      if (hasMembership) {
        // The hand-off has already been taken out of storage here, so this return drops it: the
        // member isn't selected and no line is added.
        toast.warning(`El carrito tiene una membresía para ${client.name}`, {
          description: `Cóbrala o quítala del carrito antes de vender la de ${memberName}.`,
          duration: LONG_NOTICE_MS,
        });
        return;
      }
    }
    // From here the member is selected whatever else happens; the branches below differ in the
    // line added and the notice shown.
    useHandedOverMember.setState({ member });
    if (membership) {
      addItem(membershipLine(membership, rate));
      toast.success(`${memberName} y membresía "${membership.membershipName}" agregados`, {
        description: 'Completa el pago para activar la membresía',
        duration: LONG_NOTICE_MS,
      });
    } else if (needsMembership && !hasMembership)
      toast.info(`${memberName} seleccionado. Agrega una membresía para completar su registro.`, {
        duration: LONG_NOTICE_MS,
        action: { label: 'Agregar Membresía', onClick: chooseMembership },
      });
    else if (!isSilentEntry()) toast.info(`Cliente ${memberName} seleccionado.`);
  });

  // Returning early leaves the hand-off where it is, and the effect runs again once `origen` or
  // `isCharging` changes. A member without a membership needs no rate, and so waits only for a
  // charge to end.
  useEffect(() => {
    // A membership waits for the branch's tax rate.
    if (isCharging || (origen === 'cargando' && isMembershipWaiting())) return;
    // Taking empties the storage, so later runs of this effect find nothing to receive twice.
    const handOff = takeHandOff();
    if (handOff) receive.current(handOff);
  }, [origen, isCharging, receive]);

  useEffect(() => useHandedOverMember.setState({ isDrawerOpen }), [isDrawerOpen]);
  // Returned as the cleanup, so it runs when the screen goes away, not when it opens.
  useEffect(() => endSilentEntry, []);

  // The member comes from the shared store, not from this component, and stays selected after
  // unmounting until it is forgotten or replaced.
  return { preselectedMember, clearPreselectedMember: forgetHandedOverMember };
}
