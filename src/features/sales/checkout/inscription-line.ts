/** A member pays once for joining, with the first membership. The cart adds that line by itself. */
import { useEffect, useState } from 'react';
import type { Pesos } from '@/common/money/cents';
import { readRow } from '@/common/replica/read-rows';
import { useGymContext } from '@/common/session/use-gym-context';
import { toast } from '@/common/ui/feedback/toast';
import { getMemberById } from '@/features/members/records/public/member-reads';
import type { CartItem } from '@/features/sales/cart/public/cart-item';
import { isChargeInProgress } from '@/features/sales/cart/public/charge-lock';
import { useChargeInProgress } from '@/features/sales/cart/public/use-charge-runner';
import type { PosCart } from '@/features/sales/cart/public/use-pos-cart';
import { fetchBranchById } from '@/features/settings/branches/public/branches';
import { useBranchTaxRegime } from '@/features/settings/taxes/public/use-tax-regime';
import { unwrapApiResponse } from '@main/bridge/envelope';

interface OwedInscription {
  amount: Pesos;
  branchId: string;
  branchName: string;
}

/** The server marks the member as paid only when the sale arrives there. */
const PAID_BUT_NOT_UPLOADED = `SELECT 1 FROM sales s JOIN sale_details d ON d.sale_id = s.id AND d.deleted_at IS NULL
  WHERE s.user_id = ? AND +s.folio IS NULL AND s.status <> 'CANCELLED' AND +s.deleted_at IS NULL
    AND +d.item_type = 'INSCRIPTION' LIMIT 1`;

/** Null when nothing is owed. Throws when a read fails. */
async function readOwedInscription(memberId: string, branchId: string): Promise<OwedInscription | null> {
  const [member, branch] = await Promise.all([getMemberById(memberId), fetchBranchById(branchId)]);
  const { data } = unwrapApiResponse(member, 'Member could not be read');
  if (!data || !branch) throw new Error('Member or branch not in the replica');
  const amount = branch.inscriptionAmount ?? 0;
  if (data.inscriptionPaidAt || amount <= 0) return null;
  if (await readRow(PAID_BUT_NOT_UPLOADED, [data.userId])) return null;
  return { amount, branchId, branchName: branch.name };
}

const isMembership = ({ itemType }: CartItem) => itemType === 'MEMBERSHIP';
const isInscription = ({ itemType }: CartItem) => itemType === 'INSCRIPTION';

/** Adds or removes the inscription line; returns the same list when it is already right. */
function withInscription(
  lines: CartItem[],
  owed: OwedInscription | null,
  taxRate: number,
  now = Date.now(),
): CartItem[] {
  const inscription = lines.find(isInscription);
  const membership = lines.find(isMembership);
  if (!membership || Boolean(inscription) === Boolean(owed)) return lines;
  if (!owed)
    return lines
      .filter((line) => line !== inscription)
      .map((line) => (line.linkedItemId === inscription!.id ? { ...line, linkedItemId: null } : line));

  const { amount, branchId, branchName } = owed;
  const added: CartItem = {
    id: `inscription-${now}`,
    name: 'Inscripción',
    itemType: 'INSCRIPTION',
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
    inscriptionData: { branchId, branchName, linkedMembershipId: membership.id },
  };
  return [...lines.map((line) => (line === membership ? { ...line, linkedItemId: added.id } : line)), added];
}

/** Whom the cart's lines were last checked for, and which membership lines it held then. */
interface Checked {
  memberId: string;
  lineIds: readonly string[];
}

/**
 * Checks again whenever the member changes or a membership is added, but not when one is removed: an inscription that the
 * cashier took out stays out. False during a check, when the cart's total isn't final.
 */
export function useInscriptionLine(
  cartItems: readonly CartItem[],
  setCartItems: PosCart['setCartItems'],
  memberId: string | undefined,
): boolean {
  const { branchId } = useGymContext();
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
      const owed = await readOwedInscription(memberId, branchId).catch((error) => {
        console.error('[SalesCart] Error checking inscription:', error);
        // A failed read adds nothing, and must not leave another member's inscription to be charged to this one.
        return isSameMember ? 'unchanged' : null;
      });
      if (!isCurrent || isChargeInProgress()) return;
      let added = 0;
      setCartItems((lines) => {
        const changed = owed === 'unchanged' ? lines : withInscription(lines, owed, rate);
        added = changed.length - lines.length;
        return changed;
      });
      setChecked({ memberId, lineIds: unchecked.split(',') });
      if (added > 0) toast.success('Inscripción agregada automáticamente al carrito');
      if (added < 0) toast.info('Producto eliminado del carrito');
    };
    void check();
    return () => {
      isCurrent = false;
    };
  }, [unchecked, memberId, isSameMember, branchId, origen, rate, isCharging, setCartItems]);

  return isKnown;
}
