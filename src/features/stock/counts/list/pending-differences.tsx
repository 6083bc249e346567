/** The differences of all counts that wait for somebody to decide. */
import { FileText, SearchCheck } from 'lucide-react';
import type { FigureMode } from '@/common/access/effective-access';
import type { Read } from '@/common/async/read';
import { RowActionsMenu } from '@/common/data-table/row-actions-menu';
import { useOpensPage } from '@/common/routing/page-access';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { Button } from '@/common/ui/controls/button';
import { PageLink } from '@/common/ui/controls/page-link';
import { Card } from '@/common/ui/display/card';
import { DataView } from '@/common/ui/feedback/data-view';
import { SkeletonRows } from '@/common/ui/feedback/skeleton';
import { LineDifference } from '../record/line-difference';
import { countedText, isShort, productNameOf } from '../record/line-texts';
import type { CountLineWithCosts } from '../records/count-costs';

/**
 * Access key for the amounts in the pending list. The page works out the mode from it and gives
 * the same key to the resolution dialog.
 */
export const PENDING_VALUES = 'resources.inventory.counts.pending.values';

const { DETAIL, ANALYSIS } = ROUTES.INVENTORY.COUNTS;

interface PendingDifferencesProps {
  /**
   * The page has already passed these lines through `lineAsSeen`, so no masking of the data is
   * left to do here.
   */
  pending: Read<CountLineWithCosts[]>;
  /**
   * Still needed beside the reduced lines, because `LineDifference` must know how to present an
   * amount.
   */
  mode: FigureMode;
  /** Undefined for those who may not resolve differences. */
  onResolve: ((countId: string, lineIds: readonly string[]) => void) | undefined;
}

/**
 * Takes `pending` for itself and passes the remaining props to each row unchanged. `DataView`
 * calls the inner function with the lines, so the rows need no handling of loading, failure or an
 * empty list.
 */
export const PendingDifferences = ({ pending, ...rest }: PendingDifferencesProps) => (
  <Card className="overflow-hidden">
    <DataView
      read={pending}
      what="las diferencias pendientes"
      loading={<SkeletonRows />}
      empty={{ title: 'No hay diferencias esperando aprobación.' }}
    >
      {(lines) => (
        <ul className="divide-y divide-line">
          {lines.map((line) => (
            <PendingLineRow key={line.id} line={line} {...rest} />
          ))}
        </ul>
      )}
    </DataView>
  </Card>
);

type PendingLineRowProps = Omit<PendingDifferencesProps, 'pending'> & { line: CountLineWithCosts };

/**
 * One waiting line. Its link covers the whole row, and the block of buttons is `relative` and
 * comes later, so it lies above the link and its buttons can still be clicked.
 */
function PendingLineRow({ line, mode, onResolve }: PendingLineRowProps) {
  // Goes straight to the menu as `onAction`. That works because the `action` of each entry is the
  // address to open, not a name as in the log's menu.
  const navigate = useAppNavigate();
  const opensPage = useOpensPage();
  const record = DETAIL(line.countId);
  const analysisPage = ANALYSIS(line.countId, line.productId);
  // An analysis is offered only for a shortage, and only if the viewer may open that page.
  // Otherwise this is null, the row's link leads to the record of the count, and the menu entry
  // disappears.
  const analysis = isShort(line) && opensPage(analysisPage) ? analysisPage : null;
  // Used for the link, its title and the name of the "Resolver" button, so that the buttons of
  // different rows can be told apart by a screen reader.
  const name = productNameOf(line);
  return (
    <li className="relative flex items-center gap-4 px-4 py-2 hover:bg-hovered">
      <div className="min-w-0 flex-1">
        {/* The link covers its row. */}
        <PageLink href={analysis ?? record} title={name} className="font-medium after:absolute after:inset-0">
          {name}
        </PageLink>
        <p className="text-sm text-secondary">{countedText(line)}</p>
      </div>
      <LineDifference line={line} mode={mode} figure={PENDING_VALUES} />
      <div className="relative flex items-center gap-2">
        {onResolve && (
          <Button
            variant="neutral"
            outline
            size="small"
            aria-label={`Resolver la diferencia de ${name}`}
            onClick={() => onResolve(line.countId, [line.id])}
          >
            Resolver
          </Button>
        )}
        <RowActionsMenu
          label={`Acciones de ${line.productName ?? 'este renglón'}`}
          groups={[
            [
              analysis !== null && { action: analysis, label: 'Analizar diferencia', Icon: SearchCheck },
              opensPage(record) && { action: record, label: 'Ver acta completa', Icon: FileText },
            ],
          ]}
          onAction={navigate}
        />
      </div>
    </li>
  );
}
