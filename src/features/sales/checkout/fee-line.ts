/**
 * What a member owes beside the plan: once the inscription, with the first membership, and from then on the annual
 * maintenance. The cart adds that line by itself.
 */
import { useEffect, useState } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { parseDay, todayInZone } from '@/common/days/calendar-days';
import type { TimeZone } from '@/common/days/time-zones';
import type { Pesos } from '@/common/money/cents';
import { readRows } from '@/common/replica/read-rows';
import { isMaintenanceDue, withFeeDays } from '@/common/rules/membership/annual-maintenance';
import { useGymContext } from '@/common/session/use-gym-context';
import { toast } from '@/common/ui/feedback/toast';
import { UNSENT_LINES } from '@/features/members/records/public/member-holds';
import { getMemberById } from '@/features/members/records/public/member-reads';
import type { CartItem } from '@/features/sales/cart/public/cart-item';
import { isChargeInProgress } from '@/features/sales/cart/public/charge-lock';
import { useChargeInProgress } from '@/features/sales/cart/public/use-charge-runner';
import type { PosCart } from '@/features/sales/cart/public/use-pos-cart';
import { lineCreatedAt } from '@/features/sales/cart/public/visible-lines';
import { fetchBranchById } from '@/features/settings/branches/public/branches';
import { useBranchTaxRegime } from '@/features/settings/taxes/public/use-tax-regime';
import { unwrapApiResponse } from '@main/bridge/envelope';

const FEES = {
  INSCRIPTION: {
    name: 'Inscripción',
    idPrefix: 'inscription',
    added: 'Inscripción agregada automáticamente al carrito',
  },
  MAINTENANCE: {
    name: 'Mantenimiento Anual',
    idPrefix: 'maintenance',
    added: 'Mantenimiento anual agregado automáticamente al carrito',
  },
} as const;

type Fee = keyof typeof FEES;

interface OwedFee {
  fee: Fee;
  amount: Pesos;
  branchId: string;
  branchName: string;
}

/** The server marks the member as paid only when the sale arrives there. */
const PAID_BUT_NOT_UPLOADED = `SELECT DISTINCT d.item_type AS fee FROM ${UNSENT_LINES}
  WHERE s.user_id = ? AND +d.item_type IN ('INSCRIPTION', 'MAINTENANCE')`;

/** Null when nothing is owed. Throws when a read fails. */
async function readOwedFee(memberId: string, branchId: string, zone: TimeZone): Promise<OwedFee | null> {
  const [member, branch] = await Promise.all([getMemberById(memberId), fetchBranchById(branchId)]);
  const { data } = unwrapApiResponse(member, 'Member could not be read');
  if (!data || !branch) throw new Error('Member or branch not in the replica');
  const { inscriptionAmount, annualMaintenanceAmount, name: branchName } = branch;
  const owed: [fee: Fee, amount: Pesos | null, isOwed: boolean][] = [
    ['INSCRIPTION', inscriptionAmount, !data.inscriptionPaidAt],
    ['MAINTENANCE', annualMaintenanceAmount, isMaintenanceDue(withFeeDays(data, zone), parseDay(todayInZone(zone)))],
  ];
  const charged = owed.find(([, amount, isOwed]) => isOwed && (amount ?? 0) > 0);
  if (!charged) return null;
  const [fee, amount] = charged;
  const paid = await readRows<{ fee: Fee }>(PAID_BUT_NOT_UPLOADED, [data.userId]);
  return paid.some((row) => row.fee === fee) ? null : { fee, amount: amount!, branchId, branchName };
}

const isMembership = ({ itemType }: CartItem) => itemType === 'MEMBERSHIP';
const isFee = ({ itemType }: CartItem) => itemType in FEES;

function feeLine({ fee, amount, branchId, branchName }: OwedFee, membership: CartItem, taxRate: number): CartItem {
  const { name, idPrefix } = FEES[fee];
  const data = { branchId, branchName, linkedMembershipId: membership.id };
  return {
    // As old as its membership, so that both lose their meaning together.
    id: `${idPrefix}-${lineCreatedAt(membership) || Date.now()}`,
    name,
    itemType: fee,
    quantity: 1,
    price: amount,
    basePrice: amount,
    total: amount,
    taxRate,
    taxable: true,
    isService: true,
    isDiscountable: true,
    categoryIsDiscountable: true,
    linkedItemId: membership.id,
    ...(fee === 'INSCRIPTION' ? { inscriptionData: data } : { maintenanceData: data }),
  };
}

/** With the line of the owed fee and no other; the same list when it is already right. */
function withFee(lines: CartItem[], owed: OwedFee | null, taxRate: number): CartItem[] {
  const membership = lines.find(isMembership);
  if (!membership || lines.find(isFee)?.itemType === owed?.fee) return lines;
  const isLinkedToFee = ({ linkedItemId }: CartItem) => lines.some((line) => isFee(line) && line.id === linkedItemId);
  const others = lines
    .filter((line) => !isFee(line))
    .map((line) => (isLinkedToFee(line) ? { ...line, linkedItemId: null } : line));
  if (!owed) return others;
  const added = feeLine(owed, membership, taxRate);
  return [...others.map((line) => (line.id === membership.id ? { ...line, linkedItemId: added.id } : line)), added];
}

/** Whom the cart's lines were last checked for, and which membership lines it held then. */
interface Checked {
  memberId: string;
  lineIds: readonly string[];
}

/**
 * Checks again whenever the member changes or a membership is added, but not when one is removed: a fee that the
 * cashier took out stays out. False during a check, when the cart's total isn't final.
 */
export function useFeeLine(
  cartItems: readonly CartItem[],
  setCartItems: PosCart['setCartItems'],
  memberId: string | undefined,
): boolean {
  const { branchId } = useGymContext();
  const zone = useGymTimeZone();
  const { origen, rate } = useBranchTaxRegime(branchId);
  const isCharging = useChargeInProgress();
  const [checked, setChecked] = useState<Checked | null>(null);
  const isSameMember = checked !== null && checked.memberId === memberId;
  const lineIds = cartItems.filter(isMembership).map(({ id }) => id);
  const isKnown = !memberId || !branchId || lineIds.every((id) => isSameMember && checked.lineIds.includes(id));
  // As text, so that other changes of the cart don't restart the check.
  const unchecked = isKnown ? '' : lineIds.join();

  useEffect(() => {
    if (!unchecked || !memberId || !branchId || origen === 'cargando' || isCharging) return;
    let isCurrent = true;
    const check = async () => {
      const owed = await readOwedFee(memberId, branchId, zone).catch((error) => {
        console.error('[SalesCart] Error checking inscription:', error);
        // A failed read adds nothing, and must not leave another member's fee to be charged to this one.
        return isSameMember ? 'unchanged' : null;
      });
      if (!isCurrent || isChargeInProgress()) return;
      let isChanged = false;
      setCartItems((lines) => {
        const changed = owed === 'unchanged' ? lines : withFee(lines, owed, rate);
        isChanged = changed !== lines;
        return changed;
      });
      setChecked({ memberId, lineIds: unchecked.split(',') });
      if (!isChanged || owed === 'unchanged') return;
      if (owed) toast.success(FEES[owed.fee].added);
      else toast.info('Producto eliminado del carrito');
    };
    void check();
    return () => {
      isCurrent = false;
    };
  }, [unchecked, memberId, isSameMember, branchId, zone, origen, rate, isCharging, setCartItems]);

  return isKnown;
}
