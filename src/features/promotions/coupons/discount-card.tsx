/** One promotion or coupon of the catalogue. */
import { memo } from 'react';
import type { DayString } from '@/common/days/calendar-days';
import { formatDay } from '@/common/days/date-texts';
import { formatMoney } from '@/common/money/money-display';
import { discountValidityDays } from '@/common/rules/sales/discount-rules';
import { labelOf } from '@/common/text/codes';
import { Badge } from '@/common/ui/display/badge';
import { Card, CardTitle } from '@/common/ui/display/card';
import { Fact, Facts } from '@/common/ui/display/facts';
import { Status } from '@/common/ui/display/status';
import type { DiscountRecord } from '@main/powersync/tables/row-types';
import { APPLIED_DISCOUNT_TYPE_LABELS, discountStatusBadge } from './discount-labels';
import { CardActions } from './public/card-actions';

interface DiscountCardProps {
  rule: DiscountRecord;
  today: DayString;
  zone: string;
  onEdit: (rule: DiscountRecord) => void;
  onDelete: (rule: DiscountRecord) => void;
}

function valueText({ discountType, percentageValue, fixedAmountValue }: DiscountRecord) {
  if (discountType === 'PERCENTAGE') return `${percentageValue ?? 0}%`;
  return fixedAmountValue === null
    ? labelOf(APPLIED_DISCOUNT_TYPE_LABELS, discountType)
    : formatMoney(fixedAmountValue);
}

export const DiscountCard = memo(function DiscountCard({ rule, today, zone, onEdit, onDelete }: DiscountCardProps) {
  const { label, tone } = discountStatusBadge(rule, today, zone);
  const { hasta } = discountValidityDays(rule.validFrom, rule.validUntil, zone);
  return (
    <Card aria-label={rule.name} className="gap-2 p-4 pb-2">
      <header className="flex items-start gap-2">
        <div className="min-w-0">
          <CardTitle className="wrap-anywhere">{rule.name}</CardTitle>
          <p className="truncate font-mono text-sm text-secondary">{rule.code}</p>
        </div>
        <CardActions
          section="promotions.discounts"
          name={rule.name}
          onEdit={() => onEdit(rule)}
          onDelete={() => onDelete(rule)}
        />
      </header>
      <div className="flex flex-wrap items-center gap-2">
        <Status tone={tone} tinted={tone !== 'ok'}>
          {label}
        </Status>
        <Badge>{rule.requiresCode ? 'Sólo con código' : 'Se ofrece en caja'}</Badge>
      </div>
      {rule.description && <p className="line-clamp-2 text-sm text-secondary">{rule.description}</p>}
      <Facts className="*:min-h-8">
        <Fact name="Descuento">
          <span className="font-display font-semibold">{valueText(rule)}</span>
        </Fact>
        <Fact name="Válido hasta">{formatDay(hasta)}</Fact>
        <Fact name="Usos totales">
          {rule.currentUsageCount}
          {rule.maxUsageCount ? ` / ${rule.maxUsageCount}` : ' (ilimitado)'}
          {Boolean(rule.maxUsagePerCustomer) && (
            <span className="block text-xs text-secondary">Máx. {rule.maxUsagePerCustomer} por cliente</span>
          )}
        </Fact>
        {Boolean(rule.minimumPurchaseAmount) && (
          <Fact name="Compra mínima:">{formatMoney(rule.minimumPurchaseAmount)}</Fact>
        )}
      </Facts>
    </Card>
  );
});
