/** One row for each product to buy, and for each lot that won't sell in time. */
import { PackagePlus } from 'lucide-react';
import type { ReactNode } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import type { ActionKey } from '@/common/access/access-tree';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Status, type StatusTone } from '@/common/ui/display/status';
import type { LotProjection } from '@/features/inventory/projections/public/expiry';
import {
  describeCoveredByOrders,
  describeLotExpiry,
  describeLotRemaining,
  describeOnOrder,
  describeRestockReason,
  EXPIRY_LEVEL_LABELS,
  EXPIRY_LEVEL_TONES,
  expiryActionAdvice,
  RESTOCK_LEVEL_LABELS,
  RESTOCK_LEVEL_TONES,
} from '@/features/inventory/projections/public/projection-texts';
import type { RestockSuggestion } from '@/features/inventory/projections/public/restock';
import type { AccesosDeAlertas } from '../public/alert-access';
import { AccionesDeLote, type AccionesDeLoteProps } from '../public/lot-actions';

interface AlertRowProps {
  name: string;
  tone: StatusTone;
  level: string;
  /**
   * Becomes the tooltip of the status; null leaves the tooltip out.
   */
  advice?: string | null;
  /**
   * Falsy lines are dropped, so a caller may pass the result of a describe function that had
   * nothing to say. The React keys are the positions after that, which will do while the lines
   * hold no state of their own.
   */
  lines: readonly ReactNode[];
  /** At the right. */
  children: ReactNode;
}

const AlertRow = ({ name, tone, level, advice, lines, children }: AlertRowProps) => (
  <li className="flex flex-wrap items-center gap-x-3 gap-y-1.5 border-t border-line py-2 first:border-t-0">
    <div className="min-w-48 flex-1">
      <p className="flex items-center gap-2">
        <span className="truncate font-medium" title={name}>
          {name}
        </span>
        <span title={advice ?? undefined}>
          <Status tone={tone}>{level}</Status>
        </span>
      </p>
      {lines.filter(Boolean).map((line, at) => (
        <p key={at} className="line-clamp-2 text-sm text-secondary">
          {line}
        </p>
      ))}
    </div>
    <div className="flex shrink-0 items-center gap-2">{children}</div>
  </li>
);

interface FilasDeReabastecerProps {
  /**
   * Shown in the order given; nothing is sorted or cut here.
   */
  products: readonly RestockSuggestion[];
  onAdjustStock: (productId: string) => void;
  /**
   * The access under which the button asks for the permission ajustarExistencias. Without it no
   * row has a button, whoever is looking.
   */
  ajustar?: ActionKey | undefined;
}

/**
 * Coverage by orders is told first, and the plain amount on order just when there is no such text.
 * With neither, the empty value itself is returned and not an empty span, because AlertRow would
 * count the span as a line. Green marks a product that its orders cover.
 */
function onOrderLine(product: RestockSuggestion) {
  const text = describeCoveredByOrders(product) ?? describeOnOrder(product, true);
  return text && <span className={mergeClassNames(product.coveredByOrders && 'text-success')}>{text}</span>;
}

/**
 * A stock below zero is shown as 0, so -2 reads «Quedan 0», while the level and the reason still
 * come from the product as it is.
 */
export const FilasDeReabastecer = ({ products, onAdjustStock, ajustar }: FilasDeReabastecerProps) => (
  <ul>
    {products.map((product) => (
      <AlertRow
        key={product.id}
        name={product.name}
        tone={RESTOCK_LEVEL_TONES[product.level]}
        level={RESTOCK_LEVEL_LABELS[product.level]}
        lines={[describeRestockReason(product), onOrderLine(product)]}
      >
        <Badge outline className="tabular-nums">
          Quedan {Math.max(0, product.stock)}
        </Badge>
        {ajustar && (
          <PermissionGuard access={ajustar} accion="ajustarExistencias">
            <Button
              variant="neutral"
              size="small"
              outline
              icon={<PackagePlus aria-hidden />}
              aria-label={`Reabastecer ${product.name}`}
              onClick={() => onAdjustStock(product.id)}
            >
              Reabastecer
            </Button>
          </PermissionGuard>
        )}
      </AlertRow>
    ))}
  </ul>
);

/**
 * The type of onRetirar is borrowed from AccionesDeLote, to which it is passed on unchanged.
 */
interface FilasDeCaducidadProps extends Pick<AccionesDeLoteProps, 'onRetirar'> {
  lots: readonly LotProjection[];
  heading?: boolean;
  /**
   * Of these, the rows use the lotes node, as the access for the actions on a lot.
   */
  nodos: AccesosDeAlertas;
}

/**
 * An empty list gives false, which React renders as nothing, so the title never stands over an
 * empty list. Callers must not take the result for an element.
 */
export const FilasDeCaducidad = ({ lots, heading = true, nodos, onRetirar }: FilasDeCaducidadProps) =>
  lots.length > 0 && (
    <section>
      {heading && <h3 className="pt-2 text-sm font-semibold">Caducidades</h3>}
      <ul>
        {lots.map((lot) => (
          <AlertRow
            key={lot.id}
            name={lot.productName}
            tone={EXPIRY_LEVEL_TONES[lot.level]}
            level={EXPIRY_LEVEL_LABELS[lot.level]}
            advice={expiryActionAdvice(lot)}
            lines={[describeLotRemaining(lot), describeLotExpiry(lot)]}
          >
            <AccionesDeLote lot={lot} access={nodos.lotes} onRetirar={onRetirar} />
          </AlertRow>
        ))}
      </ul>
    </section>
  );
