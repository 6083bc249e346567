/** The member, and perhaps his membership, whom another screen sent here to pay. */
import { useEffect, useState } from 'react';
import type { PreselectedMember } from '@/common/pos-hand-off';
import { useGymContext } from '@/common/session/use-gym-context';
import { toast } from '@/common/ui/feedback/toast';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { useChargeInProgress } from '@/features/sales/cart/public/use-charge-runner';
import type { PosCart } from '@/features/sales/cart/public/use-pos-cart';
import { useBranchTaxRegime } from '@/features/sales/taxes/public/use-tax-regime';
import { endSilentEntry, type HandOff, isMembershipWaiting, isSilentEntry, takeHandOff } from './pos-hand-offs';
import { membershipLine } from './service-lines';

const LONG_NOTICE_MS = 6000;

/** `chooseMembership` opens the plans for a member who has none yet. */
export function useHandOff(setCartItems: PosCart['setCartItems'], chooseMembership: () => void) {
  const [preselectedMember, setMember] = useState<PreselectedMember | null>(null);
  const { origen, rate } = useBranchTaxRegime(useGymContext().branchId);
  const isCharging = useChargeInProgress();

  const receive = useLatestRef(({ member, membership }: HandOff) => {
    const { memberName, needsMembership } = member;
    setMember(member);
    if (membership) {
      const line = membershipLine(membership, rate);
      setCartItems((lines) => [...lines, line]);
      toast.success(`${memberName} y membresía "${membership.membershipName}" agregados`, {
        description: 'Completa el pago para activar la membresía',
        duration: LONG_NOTICE_MS,
      });
    } else if (needsMembership)
      toast.info(`${memberName} seleccionado. Agrega una membresía para completar su registro.`, {
        duration: LONG_NOTICE_MS,
        action: { label: 'Agregar Membresía', onClick: chooseMembership },
      });
    else if (!isSilentEntry()) toast.info(`Cliente ${memberName} seleccionado.`);
  });

  useEffect(() => {
    // A membership is priced with the branch's own tax or not at all yet.
    if (isCharging || (origen === 'cargando' && isMembershipWaiting())) return;
    const handOff = takeHandOff();
    if (handOff) receive.current(handOff);
  }, [origen, isCharging, receive]);

  useEffect(() => endSilentEntry, []);

  return { preselectedMember, clearPreselectedMember: () => setMember(null) };
}
