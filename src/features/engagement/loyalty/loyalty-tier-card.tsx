/** One level of the loyalty programme. */
import { formatMoney, formatWholePesos } from '@/common/money/money-display';
import { APPLIES_TO_FLAGS, FLAG_LABELS } from '@/common/rules/sales/discount-rules';
import { mergeClassNames } from '@/common/ui/class-names';
import { Badge } from '@/common/ui/display/badge';
import { Card, CardTitle } from '@/common/ui/display/card';
import { CardActions } from '@/features/promotions/coupons/public/card-actions';
import type { LoyaltyTier } from '@main/powersync/tables/row-types';

/**
 * The spread comes first, so the locker label given here wins over one that FLAG_LABELS may hold
 * under the same key. The change stays in this card, because the shared labels are copied and not
 * altered.
 */
const CHIP_LABELS = { ...FLAG_LABELS, appliesToLockerRentals: 'Casilleros' };
/**
 * Memberships lead the row of chips. A Set keeps the first place of a repeated value, so the flag
 * shows once even when APPLIES_TO_FLAGS lists it too, and the rest keep the shared order.
 */
const LOYALTY_TIER_CARD_CHIPS = [...new Set(['appliesToMemberships' as const, ...APPLIES_TO_FLAGS])];

interface LoyaltyTierCardProps {
  config: LoyaltyTier;
  planName: string;
  branchName: string;
  onEdit: () => void;
  onDelete: () => void;
}

/**
 * The plan and branch arrive as ready names, because the row itself holds only their ids. An
 * inactive level stays fully readable, with muted text, an extra badge and uncoloured chips.
 */
export function LoyaltyTierCard({ config, planName, branchName, onEdit, onDelete }: LoyaltyTierCardProps) {
  const { name, isActive, maxDiscountAmount } = config;
  const { discountType } = config;
  const isPercentage = discountType === 'PERCENTAGE';
  // A fixed amount that is null shows as zero. A type that is neither of the two known ones shows
  // its raw code, so the card never passes it off as a sum of money.
  const amount = discountType === 'FIXED_AMOUNT' ? formatWholePesos(config.discountAmount ?? 0) : discountType;
  // Each key is the visible label and also the React key, and the order here is the order on
  // screen.
  const figures = {
    Meses: config.minConsecutiveMonths,
    Descuento: isPercentage ? `${config.discountPercentage}%` : amount,
  };
  return (
    <Card aria-label={name} className={mergeClassNames('gap-3 p-4', !isActive && 'text-secondary')}>
      <header className="flex items-start gap-2">
        <CardTitle className="wrap-anywhere">{name}</CardTitle>
        {!isActive && <Badge>Inactivo</Badge>}
        <CardActions section="promotions.loyalty" name={name} onEdit={onEdit} onDelete={onDelete} />
      </header>
      {config.description && <p className="-mt-2 text-sm wrap-anywhere text-secondary">{config.description}</p>}
      <dl className="grid grid-cols-2 gap-2">
        {Object.entries(figures).map(([label, figure]) => (
          <div key={label} className="rounded-control bg-recessed px-3 py-2">
            <dt className="text-xs text-secondary">{label}</dt>
            <dd className="font-display text-xl font-semibold tabular-nums">{figure}</dd>
          </div>
        ))}
      </dl>
      <div className="flex flex-wrap gap-1.5">
        {LOYALTY_TIER_CARD_CHIPS.filter((flag) => config[flag]).map((flag) => (
          <Badge key={flag} color={isActive ? 'blue' : 'default'}>
            {CHIP_LABELS[flag]}
          </Badge>
        ))}
      </div>
      <ul className="flex flex-col gap-0.5 text-sm text-secondary">
        <li>Membresía: {planName}</li>
        <li>Sucursal: {branchName}</li>
        <li>Prioridad: {config.priority}</li>
        {isPercentage && maxDiscountAmount !== null && <li>Máximo: {formatMoney(maxDiscountAmount)}</li>}
      </ul>
    </Card>
  );
}
