/** How the catalogue names a discount's type and its state on a day. */
import type { DayString } from '@/common/days/calendar-days';
import type { TimeZone } from '@/common/days/time-zones';
import { discountValidityDays } from '@/common/rules/sales/discount-rules';
import type { StatusTone } from '@/common/ui/display/status';
import type { DiscountRecord } from '@main/powersync/tables/row-types';

export const APPLIED_DISCOUNT_TYPE_LABELS: Readonly<Record<string, string>> = {
  PERCENTAGE: 'Porcentaje',
  FIXED_AMOUNT: 'Monto fijo',
  BUY_X_GET_Y: 'Compra X lleva Y',
  BULK: 'Volumen',
  LOYALTY: 'Lealtad',
};

type Standing = Pick<DiscountRecord, 'isActive' | 'validFrom' | 'validUntil' | 'maxUsageCount' | 'currentUsageCount'>;

export function discountStatusBadge(
  rule: Standing,
  today: DayString,
  zone: TimeZone,
): { label: string; tone: StatusTone } {
  const { desde, hasta } = discountValidityDays(rule.validFrom, rule.validUntil, zone);
  if (!rule.isActive) return { label: 'Inactivo', tone: 'off' };
  if (today > hasta) return { label: 'Expirado', tone: 'danger' };
  if (today < desde) return { label: 'Próximo', tone: 'warning' };
  if (rule.maxUsageCount && rule.currentUsageCount >= rule.maxUsageCount) return { label: 'Agotado', tone: 'warning' };
  return { label: 'Activo', tone: 'ok' };
}
