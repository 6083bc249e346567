/** Counting products on the shelves: capture, review and signature. It works the same without a network. */
import { LogOut, Store } from 'lucide-react';
import { useEffect, useMemo, useRef, useState } from 'react';
import { useSearch } from 'wouter';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { useGymContext } from '@/common/session/use-gym-context';
import { formatCount } from '@/common/text/counts';
import { Card } from '@/common/ui/display/card';
import { DataView } from '@/common/ui/feedback/data-view';
import { EmptyStateCard } from '@/common/ui/feedback/empty-state-card';
import { useCloseWarning } from '@/common/ui/hooks/use-close-warning';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { INVENTORY_COUNT_SCOPES, type InventoryCountScope } from '@main/powersync/tables/enums';
import { useCountPolicy } from '../policy/count-policy';
import { useInventoryCount } from '../records/count-records';
import { useSubmitCount } from '../records/use-count-changes';
import { type CountCandidate, type CurrentProduct, useCountCandidates, useCurrentProducts } from './count-candidates';
import { clearCountSheetDraft, readCountSheetDraft } from './count-sheet-drafts';
import { CountStep } from './count-step';
import { ReviewStep } from './review-step';
import { SheetNotices } from './sheet-notices';
import { SuccessStep } from './success-step';
import { type SheetStart, useCountSheet } from './use-count-sheet';

const { LIST } = ROUTES.INVENTORY.COUNTS;
/**
 * The same key gives this page its viewing mode through useFigure and goes to ReviewStep as its
 * figure, so the order of the differences and the figures shown beside them go by one permission.
 */
const VALUES = 'resources.inventory.counts.new.values';

export const CountSheetPage = () => (
  <PermissionGuard
    access="resources.inventory.counts.new"
    fallback={<PermissionDenied backTo={ROUTES.INVENTORY.LIST} />}
  >
    <OpeningSheet />
  </PermissionGuard>
);

/**
 * Turns the query string into a request that can be used whatever the address says: an unknown or
 * absent scope becomes SPOT, and an empty category or resume becomes null. For example,
 * `?scope=foo&category=` gives scope 'SPOT', category null and resume null.
 */
export function parseCountSheetSearch(search: string) {
  const params = new URLSearchParams(search);
  // The cast checks nothing at run time. The test with includes below does, and it also catches
  // the null that get returns for an absent parameter.
  const scope = params.get('scope') as InventoryCountScope;
  return {
    scope: INVENTORY_COUNT_SCOPES.includes(scope) ? scope : ('SPOT' as const),
    category: params.get('category') || null,
    resume: params.get('resume') || null,
  };
}

/** What the address asks for: a draft to go on with, or a new sheet. */
function startOf({ scope, category, resume }: ReturnType<typeof parseCountSheetSearch>, branchId: string) {
  // Null both when the address resumes nothing and when no draft is found under its id; in either
  // case the sheet starts from the scope and category of the address.
  const draft = resume ? readCountSheetDraft(resume) : null;
  // A draft's own scopeRefId can be null, and `??` would then put the category of the address in
  // its place. This flag keeps the draft's null.
  const isNew = draft === null;
  // An id to resume is kept even when its draft is gone; otherwise each call makes a new id and
  // start time, so a sheet must call this only once.
  const start: SheetStart = {
    countId: resume ?? crypto.randomUUID(),
    branchId,
    scope: draft?.scope ?? scope,
    scopeRefId: isNew ? category : draft.scopeRefId,
    startedAt: draft?.startedAt ?? new Date().toISOString(),
    plannedCount: draft?.plannedCount ?? 0,
    entries: draft?.entries ?? {},
  };
  // An empty list tells LoadingSheet to choose the products by category instead of by id.
  return { start, productIds: draft?.productIds ?? [] };
}

/**
 * Settles which count the address means before LoadingSheet mounts, because that component reads
 * `asked` for its start only on its first render.
 */
function OpeningSheet() {
  const { branchId } = useGymContext();
  const search = useSearch();
  // Parsed once per mount, so a later change of the query string can't swap the sheet under
  // somebody who is counting.
  const [asked] = useState(() => parseCountSheetSearch(search));
  const signed = useInventoryCount(asked.resume);
  const signedId = signed.data?.id;
  // Once a count is on record its local draft has nothing left to resume, so it is removed, after
  // the render and once per id.
  useEffect(() => {
    if (signedId) clearCountSheetDraft(signedId);
  }, [signedId]);
  // This return stands below the hooks, which must run in the same order on every render. Past it,
  // branchId is the non-empty string that startOf needs.
  if (!branchId)
    return (
      <Page>
        <PageHeader title="Conteo de inventario" backTo={LIST} />
        <EmptyStateCard
          icon={<Store />}
          title="Usuario sin sucursal asignada"
          description="Contacta al administrador antes de contar."
        />
      </Page>
    );
  // Mounting LoadingSheet before this read ends would fix its start on the resumed id, and a count
  // already signed would be opened again under the same id.
  if (signed.isLoading) return null;
  // The address of a signed count, from the window's history for instance, begins a new one.
  return <LoadingSheet branchId={branchId} asked={signed.data ? { ...asked, resume: null } : asked} />;
}

interface LoadingSheetProps {
  branchId: string;
  asked: ReturnType<typeof parseCountSheetSearch>;
}

/**
 * Reads the products once and freezes the first settled list in `opened`. From then on LiveSheet
 * is drawn from that list, which changes only through `add`; until then the card shows the state
 * of the read.
 */
function LoadingSheet({ branchId, asked }: LoadingSheetProps) {
  // The id, start time and entries must survive every later render. If the resumed count gets
  // signed while this is open, `asked` loses its resume id, but the sheet goes on under its own
  // countId.
  const [{ start, productIds }] = useState(() => startOf(asked, branchId));
  const { policy, isLoading } = useCountPolicy();
  const { rotationWindowDays } = policy;
  // A draft that has products reads exactly those, so its rows come back even if they are no
  // longer eligible. The read waits for the policy because the rotation window is one of its
  // inputs.
  const candidates = useCountCandidates(
    productIds.length > 0 ? { productIds } : { categoryId: start.scopeRefId, onlyEligible: true, rotationWindowDays },
    { enabled: !isLoading },
  );
  // The rows stay as they are now: one that drops out of a later read would take its number with it.
  const [opened, setOpened] = useState<readonly CountCandidate[] | null>(null);
  // No rows and a plannedCount of 0, as on a new sheet, open an empty sheet. No rows for a draft
  // that planned 12 open nothing, and the card below stays.
  const canOpen = candidates.data && (candidates.data.length > 0 || start.plannedCount === 0);
  // Setting state while rendering ends here after one more pass, because `opened` is then no
  // longer null, even for an empty list. The isFetching test keeps rows of an earlier read from
  // being frozen while a newer one is under way.
  if (!opened && canOpen && !candidates.isFetching) setOpened(candidates.data!);
  // A product already on the sheet returns the same array, so nothing is drawn again; a new one
  // goes last and leaves the positions before it unchanged.
  const add = (candidate: CountCandidate) =>
    setOpened((rows) => (rows!.some(({ id }) => id === candidate.id) ? rows : [...rows!, candidate]));
  if (opened) return <LiveSheet start={start} candidates={opened} onAdd={add} />;
  const isReading = isLoading || candidates.isFetching;
  return (
    <Page fill>
      <PageHeader title="Conteo de inventario" backTo={LIST} />
      <Card className="min-h-0 flex-1">
        <DataView
          read={{ ...candidates, data: isReading ? undefined : candidates.data, isLoading: isReading }}
          what="los productos"
          loading={<p className="m-auto text-secondary">Cargando productos…</p>}
          empty={{
            title: 'No hay productos por contar',
            description: 'Ningún producto activo tiene existencias ni ventas recientes.',
          }}
        >
          {() => null}
        </DataView>
      </Card>
    </Page>
  );
}

interface CountSheetProps {
  start: SheetStart;
  candidates: readonly CountCandidate[];
  onAdd: (candidate: CountCandidate) => void;
  /** By their ids. */
  current: ReadonlyMap<string, CurrentProduct>;
}

/** Apart from the sheet, which is drawn at every key: comparing 500 ids takes longer than that. */
function LiveSheet({ start, candidates, onAdd }: Omit<CountSheetProps, 'current'>) {
  // The array changes only when a product is added, so the read below isn't given new ids at each
  // render.
  const ids = useMemo(() => candidates.map(({ id }) => id), [candidates]);
  const { data } = useCurrentProducts(ids);
  // Later pairs win in a Map: an opened row that expects 8 and a fresh read that says 5 give 5. A
  // product absent from the fresh read keeps the figures it was opened with.
  const current = useMemo(
    () => new Map([...candidates, ...(data ?? [])].map((product) => [product.id, product])),
    [candidates, data],
  );
  return <CountSheet start={start} candidates={candidates} onAdd={onAdd} current={current} />;
}

function CountSheet({ start, candidates, onAdd, current }: CountSheetProps) {
  const navigate = useAppNavigate();
  const { policy } = useCountPolicy();
  const mode = useFigure(VALUES);
  const sheet = useCountSheet({
    start,
    candidates,
    onAdd,
    // Takes the stock from the latest read and not from the frozen row; an id that isn't in the
    // map counts as 0.
    stockOf: (productId) => current.get(productId)?.expectedQty ?? 0,
    policy,
    byValue: mode === 'show',
  });
  const { step, visitedCount } = sheet;
  const submission = useSubmitCount();
  // A ref changes at once, whereas isPending changes only with the next render, so a second click
  // before that render would send the count twice.
  const isSending = useRef(false);
  // Kept here because CountStep unmounts during the review; coming back to the count then finds
  // the same product.
  const [activeProductId, setActiveProductId] = useState<string | null>(null);
  const [isLeaving, setIsLeaving] = useState(false);
  const hasUnsent = visitedCount > 0 && step !== 'success';
  useCloseWarning(hasUnsent);

  // A failed submission leaves the step as it is, and ReviewStep shows the cause through
  // submission.error, so the rejection is absorbed here. Only a success reaches markSubmitted.
  async function send() {
    if (isSending.current) return;
    isSending.current = true;
    await submission.mutateAsync(sheet.buildSubmitInput()).then(sheet.markSubmitted, () => {});
    // Also reached after a rejection, since the empty handler settles the chain; that is what lets
    // the user send again.
    isSending.current = false;
  }

  return (
    <Page fill={step === 'count'}>
      <PageHeader
        title="Conteo de inventario"
        subtitle={
          step === 'count'
            ? `${formatCount(visitedCount)} de ${formatCount(candidates.length)} productos`
            : 'Revisa las diferencias antes de enviar'
        }
        actions={[
          {
            label: 'Salir',
            icon: <LogOut aria-hidden />,
            variant: 'neutral',
            onClick: () => (hasUnsent ? setIsLeaving(true) : navigate(LIST)),
          },
        ]}
      />
      {step !== 'success' && <SheetNotices />}
      {step === 'count' && (
        <CountStep
          sheet={sheet}
          current={current}
          activeProductId={activeProductId}
          onActiveProductChange={setActiveProductId}
        />
      )}
      {step === 'review' && (
        <ReviewStep
          sheet={sheet}
          mode={mode}
          figure={VALUES}
          isSending={submission.isPending}
          error={submission.error}
          onSend={() => void send()}
        />
      )}
      {step === 'success' && <SuccessStep countId={start.countId} signedCount={visitedCount} />}
      <ConfirmDialog
        open={isLeaving}
        onOpenChange={setIsLeaving}
        title="¿Salir sin enviar el conteo?"
        description={
          <>
            Tu conteo queda guardado <b>en este equipo</b>. Puedes retomarlo desde la bitácora.
          </>
        }
        cancelLabel="Seguir contando"
        actionLabel="Salir"
        onConfirm={() => navigate(LIST)}
      />
    </Page>
  );
}
