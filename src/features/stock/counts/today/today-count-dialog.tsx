/** Today's plan as a list to choose from; starting the count opens a sheet with what was chosen. */
import { CircleCheck, ListChecks } from 'lucide-react';
import { useState } from 'react';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { countOf, formatCount } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Alert } from '@/common/ui/feedback/alert';
import { DataView } from '@/common/ui/feedback/data-view';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { FORM_DIALOG_CLASS, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { Dialog, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';
import type { CountSelectionReason } from '@main/powersync/tables/enums';
import type { CyclePlan, CyclePlanLine } from '../plan/cycle-plan';
import { useCyclePlan } from '../plan/use-cycle-plan';
import { useCountPolicy } from '../policy/count-policy';
import {
  clearCountSheetDraft,
  type CountEntry,
  EMPTY_ENTRY,
  isCaptured,
  listCountSheetDrafts,
  saveCountSheetDraft,
} from '../sheet/count-sheet-drafts';

/**
 * The Record type makes the compiler ask for a text as soon as the enum gains a reason.
 */
const SELECTION_REASON_TEXTS: Readonly<Record<CountSelectionReason, string>> = {
  CYCLE: 'Le toca por su frecuencia',
  WATCH: 'En vigilancia',
  NEVER_COUNTED: 'Nunca se ha contado',
  NEGATIVE_STOCK: 'El sistema dice menos de cero',
  STARVATION: 'Lleva demasiado sin contarse',
  BOOTSTRAP: 'Primer conteo, por clase y rotación',
  MANUAL_ADD: 'Añadido a mano',
};

const { NEW } = ROUTES.INVENTORY.COUNTS;

/**
 * Builds the uncaptured entry with which a planned product enters the draft. Class Z is stored as
 * null, while the list on screen still shows the letter; other classes pass unchanged.
 */
function entryOf({ abcClass, selectionReason }: CyclePlanLine): CountEntry {
  return { ...EMPTY_ENTRY, abcClass: abcClass === 'Z' ? null : abcClass, selectionReason };
}

interface TodayCountDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Empty for an account without a branch. */
  branchId: string;
}

/** What was unticked stays so while the page is open. */
export function TodayCountDialog({ open, onOpenChange, branchId }: TodayCountDialogProps) {
  // The excluded ids live here and not in the list, because the start button needs them too and
  // the list exists only while there is a plan to show.
  const navigate = useAppNavigate();
  const plan = useCyclePlan();
  // Holds what was unticked instead of what is ticked, so every line of a plan starts chosen
  // without copying the plan into state, and a product that joins after a reload is ticked too. An
  // id that has left the plan does no harm, since it is only used to filter the plan's lines.
  const [excluded, setExcluded] = useState<ReadonlySet<string>>(new Set());
  // Empty while there is no plan data, whether it is loading or could not be read, and that keeps
  // the start button disabled.
  const chosen = plan.data?.lines.filter(({ id }) => !excluded.has(id)) ?? [];

  // Works on a copy: React compares state by identity, so changing the present set in place would
  // not redraw the ticks.
  function toggle(id: string, isIncluded: boolean) {
    const next = new Set(excluded);
    if (isIncluded) next.delete(id);
    else next.add(id);
    setExcluded(next);
  }

  // Shared by both ways out of the dialog. Choosing by hand passes the plain address, so nothing
  // of the plan goes along; start adds the id of a saved draft.
  function openSheet(address: string) {
    onOpenChange(false);
    navigate(address);
  }

  // The steps depend on their order: clear the untouched drafts, save the new one, then open the
  // sheet. The new draft has no captured entry yet, so clearing after the save could delete it as
  // well. A draft without any entries is cleared too, because some gives false for an empty list.
  function start() {
    // Only a few drafts are kept: plans that nobody began must not push out a count that somebody did.
    for (const draft of listCountSheetDrafts())
      if (!Object.values(draft.entries).some(isCaptured)) clearCountSheetDraft(draft.countId);
    // One id serves as the draft's key and as the resume parameter, which is all that the sheet's
    // address carries. The draft must therefore be saved before navigating.
    const countId = crypto.randomUUID();
    // Only ticked products enter the draft: a plan of 12 lines with 2 unticked gives a
    // plannedCount of 10, ten product ids and ten entries. A BOOTSTRAP plan is saved with scope
    // FULL, even if some of its products were unticked; another mode gives CYCLE_ABC.
    saveCountSheetDraft({
      countId,
      branchId,
      scope: plan.data?.mode === 'BOOTSTRAP' ? 'FULL' : 'CYCLE_ABC',
      scopeRefId: null,
      startedAt: new Date().toISOString(),
      plannedCount: chosen.length,
      productIds: chosen.map(({ id }) => id),
      entries: Object.fromEntries(chosen.map((line) => [line.id, entryOf(line)])),
    });
    openSheet(`${NEW}?resume=${countId}`);
  }

  // The two footer buttons stay outside DataView, so choosing by hand remains possible when the
  // plan is empty, still loading or unreadable.
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className={FORM_DIALOG_CLASS}>
        <FormDialogHeader title="Conteo de hoy" description={plan.data && describe(plan.data)} />
        <DataView
          read={plan}
          what="los productos que toca contar"
          className="min-h-48"
          isEmpty={({ lines }) => lines.length === 0}
          loading={
            <p className="m-auto flex items-center gap-2 text-secondary">
              <LoadingSpinner /> Calculando qué toca contar…
            </p>
          }
          empty={{
            icon: <CircleCheck aria-hidden />,
            title: 'Todo está al día',
            description:
              'Ningún producto cumple su frecuencia de conteo hoy. Puedes contar de todos modos eligiendo productos a mano.',
          }}
        >
          {(shown) => <PlannedProducts plan={shown} excluded={excluded} onToggle={toggle} />}
        </DataView>
        <DialogFooter>
          <Button variant="neutral" onClick={() => openSheet(NEW)}>
            Elegir a mano
          </Button>
          <Button icon={<ListChecks aria-hidden />} disabled={chosen.length === 0} onClick={start}>
            Contar {chosen.length}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/**
 * The total comes from the plan itself, so it doesn't change as products are unticked; the number
 * on the start button does. A first count gets a fixed text without a number. Being a const, this
 * is only usable once the module has loaded, which is the case by the time the dialog renders.
 */
const describe = ({ mode, totalDue }: CyclePlan): string =>
  mode === 'BOOTSTRAP'
    ? 'Es tu primer conteo: empezamos por la clase A (lo que más valor mueve) y lo que más se vende, para fijar el punto de partida.'
    : `${countOf(totalDue, 'producto', 'productos')} cumplen hoy su frecuencia de conteo.`;

/**
 * The list keeps no state of its own: it draws the ticks from excluded and reports each change
 * upwards.
 */
interface PlannedProductsProps {
  plan: CyclePlan;
  excluded: ReadonlySet<string>;
  onToggle: (id: string, isIncluded: boolean) => void;
}

/**
 * Shows the plan's warnings around its lines: stock shared between branches above them, because it
 * bears on whether to count at all, and the products left out below them.
 */
function PlannedProducts({ plan: { lines, warnings }, excluded, onToggle }: PlannedProductsProps) {
  const { policy } = useCountPolicy();
  // The whole warning is kept, not just whether it exists, because it carries the number of
  // products dropped. The maximum beside it in the text comes from the count policy, not from the
  // plan.
  const capped = warnings.find((warning) => warning.code === 'CAPPED');
  return (
    <>
      {warnings.some(({ code }) => code === 'MULTI_BRANCH_STOCK_UNPARTITIONED') && (
        <Alert kind="warning" className="mx-6 mb-3 shrink-0">
          Este gimnasio lleva el stock junto para todas sus sucursales. Un conteo de una sola marcaría como faltante lo
          que está en la otra.
        </Alert>
      )}
      <ul className="max-h-[45vh] min-h-0 flex-1 divide-y divide-line overflow-y-auto border-t border-line px-6">
        {lines.map((line) => {
          const isIncluded = !excluded.has(line.id);
          // An explanation written for this product wins over the general text for its reason. The
          // last fallback covers a reason that the table doesn't know at run time, which the types
          // alone can't rule out.
          const reason = line.watchExplanation ?? SELECTION_REASON_TEXTS[line.selectionReason] ?? 'Le toca';
          return (
            <li key={line.id} className={isIncluded ? undefined : 'text-secondary'}>
              <LabeledCheckbox
                checked={isIncluded}
                onCheckedChange={(next) => onToggle(line.id, next)}
                label={
                  <span className="flex items-start gap-3">
                    <span className="min-w-0 flex-1">
                      <span className={isIncluded ? 'font-medium' : undefined}>{line.name}</span>
                      <span className="block text-sm text-secondary">
                        {line.categoryName} · {reason}
                      </span>
                    </span>
                    <Badge color={line.abcClass === 'A' ? 'blue' : 'default'} title={`Clase ${line.abcClass}`}>
                      {line.abcClass}
                    </Badge>
                  </span>
                }
              />
            </li>
          );
        })}
      </ul>
      {capped && (
        <p className="border-t border-line px-6 py-3 text-sm text-secondary">
          Quedan {formatCount(capped.dropped)} productos vencidos fuera de esta sesión (el tope son{' '}
          {policy.maxSkusPerSession}). Entrarán en la siguiente.
        </p>
      )}
    </>
  );
}
