/** Since when a counted product can have been missing, what explains it, and whom to ask about the rest. */
import { Info, SearchX, TriangleAlert } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { ROUTES } from '@/common/routing/routes';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { DataView } from '@/common/ui/feedback/data-view';
import { EmptyStateCard } from '@/common/ui/feedback/empty-state-card';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { ANALYSIS_NOTICES, ANALYSIS_REASON_TEXTS } from './analysis-texts';
import { DifferenceBreakdown } from './difference-breakdown';
import type { DiscrepancyAnalysis } from './load-discrepancy-analysis';
import { MovementStrip } from './movement-strip';
import type { ReconciliationFlag } from './reconcile-difference';
import { ShiftExposureCard } from './shift-exposure-card';
import { useDiscrepancyAnalysis } from './use-discrepancy-analysis';
import { WindowHeadline } from './window-headline';

/**
 * Both ids are optional here and get defaults in the page, so that everything below can require
 * them as strings.
 */
interface AnalysisAddress {
  countId?: string;
  productId?: string;
}

/**
 * The hook that loads the analysis is called in the child and not here, so the reads start only
 * once the guard renders its children.
 */
export const DiscrepancyAnalysisPage = ({ countId = '', productId = '' }: AnalysisAddress) => (
  <PermissionGuard
    access="resources.inventory.counts.analysis"
    fallback={<PermissionDenied backTo={ROUTES.INVENTORY.COUNTS.LIST} />}
  >
    <Analysis countId={countId} productId={productId} />
  </PermissionGuard>
);

/**
 * The product's name serves as the title once it is known. Until then, and for a line without a
 * product name, the general title stands in. DataView chooses between the loading card, the empty
 * card and the analysis, so AnalysisCards is only given loaded data.
 */
function Analysis({ countId, productId }: Required<AnalysisAddress>) {
  const analysis = useDiscrepancyAnalysis(countId, productId);
  return (
    <Page>
      <PageHeader
        title={analysis.data?.productName ?? 'Analizar diferencia'}
        subtitle={analysis.data?.productSku}
        backTo={ROUTES.INVENTORY.COUNTS.DETAIL(countId)}
      />
      <DataView
        read={analysis}
        what="los movimientos del producto"
        loading={
          <Card>
            <CardContent className="gap-3 text-secondary">
              Reconstruyendo la ventana…
              <SkeletonLines />
            </CardContent>
          </Card>
        }
        empty={
          <EmptyStateCard
            icon={<SearchX />}
            title="No encontramos ese renglón"
            description="El conteo o el producto ya no existen."
          />
        }
      >
        {(data) => <AnalysisCards {...data} />}
      </DataView>
    </Page>
  );
}

/**
 * Reconciliation is null without an earlier count and when the product wasn't found. The reason is
 * then skipped and Notices gets an empty list, while the headline and the exposure card receive
 * the null themselves.
 */
function AnalysisCards(analysis: DiscrepancyAnalysis) {
  const { productName, window, reconciliation, movements } = analysis;
  const zone = useGymTimeZone();
  // The loader gives null when the product has no unit or its unit was deleted.
  const unit = analysis.unitAbbreviation ?? 'pz';
  return (
    <>
      <WindowHeadline {...{ window, reconciliation, unit, zone }} movementCount={movements.length} />
      <Origin {...analysis} unit={unit} zone={zone} />
      {reconciliation?.reason && <p className="px-1 text-secondary">{ANALYSIS_REASON_TEXTS[reconciliation.reason]}</p>}
      <ShiftExposureCard {...{ window, reconciliation, productName }} />
      <Notices flags={reconciliation?.flags ?? []} />
    </>
  );
}

/**
 * Shows the arithmetic of the difference, or says why there is none to show.
 */
function Origin(props: DiscrepancyAnalysis & { unit: string; zone: string }) {
  const { window, reconciliation, countedQty, movements, productName, unit, zone } = props;
  // The three checks also narrow the types for the card below, which needs the anchor and a
  // number. The quantity is compared with null because a count of 0 is a real result and must be
  // shown. The texts are keyed by the kind of window, and the ANCHORED one is reached when there
  // is an earlier count but this one has no quantity.
  if (window.kind !== 'ANCHORED' || !reconciliation || countedQty === null)
    return (
      <EmptyStateCard
        icon={<Info />}
        title="No hay con qué comparar todavía"
        description={
          {
            FIRST_COUNT: `Éste es el primer conteo de ${productName ?? 'este producto'}, así que no sabemos desde cuándo falta. El siguiente conteo ya podrá decirlo.`,
            NO_BASELINE:
              'Este producto no tiene conteos previos ni movimientos registrados con los que reconstruir la ventana.',
            ANCHORED: 'En este conteo no se encontró el producto, así que no hay una cantidad que comparar.',
          }[window.kind]
        }
      />
    );
  // With 10 pieces at the anchor and movements of +5 and -3, 12 are expected. A count of 9 then
  // leaves 3 missing. The breakdown gets the figures and the strip gets the movements behind them,
  // both in the same unit of time and place as the headline.
  return (
    <Card>
      <CardHeader>
        <CardTitle>De dónde sale la diferencia</CardTitle>
      </CardHeader>
      <CardContent className="grid gap-x-8 gap-y-4 lg:grid-cols-[minmax(0,2fr)_minmax(0,3fr)] lg:items-start">
        <DifferenceBreakdown
          reconciliation={reconciliation}
          anchorPhysicalQty={window.anchor.physicalQty}
          countedQty={countedQty}
          unit={unit}
        />
        <MovementStrip window={window} movements={movements} zone={zone} />
      </CardContent>
    </Card>
  );
}

/**
 * Turns the flags of the reconciliation into sentences, in the order in which the flags come.
 */
function Notices({ flags }: { flags: readonly ReconciliationFlag[] }) {
  // A flag without a text of its own drops out here, so the card can be absent even though there
  // are flags. That is why the check for an empty list looks at the notices and not at the flags.
  const notices = flags.map((flag) => ANALYSIS_NOTICES[flag]).filter((notice) => notice !== undefined);
  if (notices.length === 0) return null;
  return (
    <Card>
      <CardHeader>
        <CardTitle>Lo que hay que tener en cuenta</CardTitle>
      </CardHeader>
      <CardContent>
        <ul className="flex flex-col gap-2 text-sm">
          {notices.map(({ tone, text }) => {
            // The text is also the key of the item, so notices that can appear together need
            // different texts.
            const isWarning = tone === 'warning';
            const Icon = isWarning ? TriangleAlert : Info;
            return (
              <li key={text} className={`flex gap-2 ${isWarning ? 'text-warning' : 'text-secondary'}`}>
                <Icon aria-hidden className="mt-0.5 size-4 shrink-0" />
                {text}
              </li>
            );
          })}
        </ul>
      </CardContent>
    </Card>
  );
}
