/** Announces the discounts that depend on who the client is. A toast leaves with the offer that it announces. */
import { useEffect, useRef } from 'react';
import {
  type CartDiscount,
  type EmployeeDiscountInfo,
  employeePercentage,
} from '@/common/rules/discounts/cart-discount';
import { toast } from '@/common/ui/feedback/toast';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { availableText } from './discount-texts';

function offerToast(text: string, duration: number, onClick: () => void, description?: string): () => void {
  const id = toast.info(text, { description, duration, action: { label: 'Aplicar', onClick } });
  return () => toast.dismiss(id);
}

/** Once for each agreement, until the member changes. Its button applies the benefit of the cart as it is by then. */
export function useCorporateToast(
  memberId: string | undefined,
  offer: CartDiscount | null,
  onApply: (discount: CartDiscount) => void,
): void {
  const latest = useLatestRef({ offer, onApply });
  const announced = useRef(new Set<string>());
  const agreementId = offer?.sourceId;
  useEffect(() => announced.current.clear(), [memberId]);
  useEffect(() => {
    if (!agreementId || announced.current.has(agreementId)) return;
    announced.current.add(agreementId);
    return offerToast(`${availableText(latest.current.offer!)}.`, 6000, () => {
      if (latest.current.offer) latest.current.onApply(latest.current.offer);
    });
  }, [memberId, agreementId, latest]);
}

export function useEmployeeToast(info: EmployeeDiscountInfo | null, isForCart: boolean, onApply: () => void): void {
  const latest = useLatestRef({ isForCart, onApply });
  useEffect(() => {
    const percentage = employeePercentage(info);
    if (percentage === 0) return;
    const name = info?.employeeName || 'Este cliente';
    const text = `${name} es empleado. Descuento del ${percentage}% disponible.`;
    const remark = latest.current.isForCart ? undefined : 'No es para lo que hay ahora en el carrito.';
    return offerToast(text, 5000, () => latest.current.onApply(), remark);
  }, [info, latest]);
}
