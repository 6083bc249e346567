/** The default prices of each locker size, and copying them to the lockers that exist. */
import { CircleAlert, CircleCheck } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { type Cents, centsOrNull, pesosOrNull } from '@/common/money/cents';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { DataView } from '@/common/ui/feedback/data-view';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { Field } from '@/common/ui/fields/field';
import { LabeledSwitch } from '@/common/ui/fields/labeled-switch';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { LOCKER_SIZES, type LockerSize } from '@main/powersync/tables/enums';
import { LOCKER_SIZE_OPTIONS } from './locker-texts';
import type { SizePrices } from './lockers-services';
import { useApplyDefaultLockerPricing, useSaveLockerPricing } from './use-locker-changes';
import { type LockerPricingMap, useLockerPricingConfig } from './use-lockers';

/**
 * Edits four default prices per locker size and keeps three layers apart: what is stored, what was
 * saved last from here, and what was typed. A displayed price is the typed one if there is one,
 * otherwise the base, which is the last save until the stored prices move on. Saving sends the
 * sizes one after another and records each success in the draft. The draft belongs to the page,
 * while this panel rebuilds its helpers from it at each render. The pairs here give the order of
 * the inputs and the field names that the types and loops below derive from.
 */
const FIELDS = [
  ['dailyPrice', 'Diario'],
  ['weeklyPrice', 'Semanal'],
  ['monthlyPrice', 'Mensual'],
  ['yearlyPrice', 'Anual'],
] as const;

type PriceField = (typeof FIELDS)[number][0];
/**
 * Despite its name this holds amounts in cents; null is a price left blank.
 */
type PriceTexts = Record<PriceField, Cents | null>;

/**
 * Copies just the four price fields, so anything else on the object, such as an id, is left
 * behind. The cast is needed because Object.fromEntries loses the field names.
 */
const mapPrices = <From, To>(prices: Record<PriceField, From>, convert: (price: From) => To) =>
  Object.fromEntries(FIELDS.map(([field]) => [field, convert(prices[field])])) as Record<PriceField, To>;

/**
 * Comparing and editing happen in cents; save converts back with pesosOrNull.
 */
const centsOf = (prices: SizePrices): PriceTexts => mapPrices(prices, centsOrNull);

/**
 * Two blanks are equal, but a blank and a price of 0 are not.
 */
const isSame = (a: PriceTexts, b: PriceTexts) => FIELDS.every(([field]) => a[field] === b[field]);

interface Saved {
  /**
   * The prices that were sent, used as the base while the stored ones haven't moved.
   */
  prices: PriceTexts;
  /** What the replica held then: once it holds something else, that counts. */
  over: PriceTexts;
}

/** What was typed and not saved yet. The page holds it, because its tab may be left and opened again. */
export function useLockerPriceDraft() {
  // A missing field means untouched and null means deliberately cleared, so the two must not be
  // merged.
  const [typed, setTyped] = useState<Partial<Record<LockerSize, Partial<PriceTexts>>>>({});
  const [saved, setSaved] = useState<Partial<Record<LockerSize, Saved>>>({});
  // Counts the keys and not the values, so a price that was cleared to null counts as typed.
  const hasTypedFor = (size: LockerSize) => Object.keys(typed[size] ?? {}).length > 0;
  return { typed, setTyped, saved, setSaved, hasTypedFor, hasTyped: LOCKER_SIZES.some(hasTypedFor) };
}

type LockerPriceDraft = ReturnType<typeof useLockerPriceDraft>;

/** What was typed stays apart for each size and price, so that neither a save nor another desk takes it back. */
function priceEdits(stored: LockerPricingMap, { typed, setTyped, saved, setSaved }: LockerPriceDraft) {
  // The prices that an edit is measured against.
  const baseOf = (size: LockerSize): PriceTexts => {
    const own = centsOf(stored[size]);
    const last = saved[size];
    // Bridges the time until a save shows up in the stored prices. Saved 120 over a stored 100,
    // the base is 120 while 100 is still stored; once 120 arrives, or 130 from another desk, the
    // stored value counts again.
    return last && isSame(last.over, own) ? last.prices : own;
  };
  // The order of the spreads matters: typed fields win, including a null, and untouched fields
  // follow the base.
  const pricesOf = (size: LockerSize): PriceTexts => ({ ...baseOf(size), ...typed[size] });
  return {
    pricesOf,
    // Compares results instead of looking for typed fields, so a typed price that the base has
    // meanwhile reached needs no saving.
    isChanged: (size: LockerSize) => !isSame(pricesOf(size), baseOf(size)),
    type: (size: LockerSize, field: PriceField, price: Cents | null) =>
      setTyped((before) => {
        // Takes the field's earlier entry out first, so that others can be stored as it is when
        // the edit is undone.
        const { [field]: _, ...others } = before[size] ?? {};
        // Typing the base value again removes the entry: with a base of 500, entering 550 records
        // it and going back to 500 leaves nothing typed for that field.
        return { ...before, [size]: price === baseOf(size)[field] ? others : { ...others, [field]: price } };
      }),
    noteSaved(size: LockerSize, prices: PriceTexts) {
      // stored is the one from the render in which the save was pressed. If the new prices have
      // arrived in the meantime, over no longer matches them and baseOf goes straight to the
      // stored ones.
      setSaved((before) => ({ ...before, [size]: { prices, over: centsOf(stored[size]) } }));
      // What was typed while it was being saved is still to be saved.
      setTyped((before) => ({
        ...before,
        [size]: Object.fromEntries(
          Object.entries(before[size] ?? {}).filter(([field, price]) => price !== prices[field as PriceField]),
        ),
      }));
    },
  };
}

/**
 * One guard around the three kinds of button that write prices, so that they ask for the same
 * permission.
 */
const MayChangePrices = ({ children }: { children: React.ReactNode }) => (
  <PermissionGuard accion="tarifaDeCasilleros" module="lockers" permissionLevel="admin">
    {children}
  </PermissionGuard>
);

interface LockerPricingPanelProps {
  branchId: string;
  draft: LockerPriceDraft;
}

export function LockerPricingPanel({ branchId, draft }: LockerPricingPanelProps) {
  // Both hooks run before the early return, as their order must not change between renders. A
  // failed read skips the skeleton, otherwise an error before the first sync would stay hidden
  // behind it.
  const read = useLockerPricingConfig(branchId);
  const { hasSynced } = useSyncStatus();
  // Before the first sync every size would seem to have no prices.
  if (!read.error && !hasSynced) return <SkeletonLines className="p-4" />;
  return (
    <DataView read={read} what="los precios" empty={null} className="p-4">
      {(stored) => <Prices stored={stored} branchId={branchId} draft={draft} />}
    </DataView>
  );
}

function Prices({ stored, branchId, draft }: LockerPricingPanelProps & { stored: LockerPricingMap }) {
  // Made anew at each render, which is cheap and keeps it on the latest stored prices. The
  // functions a running save holds are still those of the render it began in.
  const edits = priceEdits(stored, draft);
  const saving = useSaveLockerPricing();
  // The size being sent, which puts the spinner on its button; while it isn't null, the save
  // buttons are disabled.
  const [savingSize, setSavingSize] = useState<LockerSize | null>(null);
  // Feeds the button that saves them all and also blocks the copying to existing lockers further
  // down.
  const changed = LOCKER_SIZE_OPTIONS.map(({ size }) => size).filter(edits.isChanged);

  // Used by both kinds of save button, with a single size or with all the changed ones.
  async function save(sizes: readonly LockerSize[]) {
    if (savingSize) return;
    // All of them as they are at the press, whatever comes back or is typed meanwhile.
    const toSave = sizes.map((size) => ({ size, prices: edits.pricesOf(size) }));
    // Awaited one by one, so savingSize names the size that is really on its way.
    for (const { size, prices } of toSave) {
      setSavingSize(size);
      // Caught inside the loop, so a size that fails doesn't keep the following ones from being
      // sent.
      try {
        await saving.mutateAsync({
          branchId,
          size,
          ...mapPrices(prices, pesosOrNull),
        });
        // Reached only after success. It gets the prices as they were sent, which is how newer
        // typing is told apart from what was saved.
        edits.noteSaved(size, prices);
      } catch {
        // The action has told the user; the size stays changed.
      }
    }
    // Runs after failures too, since they are caught above; without it the buttons would stay
    // disabled.
    setSavingSize(null);
  }

  return (
    <Card>
      <CardHeader className="items-center">
        <div className="flex-1">
          <CardTitle>Configuración de Precios</CardTitle>
          <CardDescription>Define los precios por defecto para cada tamaño de casillero</CardDescription>
        </div>
        {changed.length > 0 && (
          <MayChangePrices>
            <Button disabled={savingSize !== null} disabledReason={saving.reason} onClick={() => void save(changed)}>
              Guardar Todo
            </Button>
          </MayChangePrices>
        )}
      </CardHeader>
      <CardContent className="gap-4">
        <div className="grid gap-3 xl:grid-cols-3">
          {LOCKER_SIZE_OPTIONS.map(({ size, label, letter }) => {
            // Asked once per card, for the border and for its save button.
            const isChanged = edits.isChanged(size);
            const hasPrices = stored[size].id !== '';
            return (
              <section
                key={size}
                aria-label={label}
                className={mergeClassNames(
                  'flex flex-col gap-3 rounded-card border p-4',
                  isChanged ? 'border-warning' : 'border-line',
                )}
              >
                <header className="flex h-8 items-center gap-2">
                  <Badge>{letter}</Badge>
                  <h3 className="font-medium">{label}</h3>
                  {hasPrices ? (
                    <CircleCheck aria-label="Con precios" className="size-4 text-success" />
                  ) : (
                    <CircleAlert aria-label="Sin precios" className="size-4 text-warning" />
                  )}
                  {isChanged && (
                    <MayChangePrices>
                      <Button
                        size="small"
                        variant="neutral"
                        outline
                        className="ml-auto"
                        isLoading={savingSize === size}
                        disabled={savingSize !== null}
                        disabledReason={saving.reason}
                        onClick={() => void save([size])}
                      >
                        Guardar
                      </Button>
                    </MayChangePrices>
                  )}
                </header>
                <div className="grid grid-cols-4 gap-x-3 xl:grid-cols-2">
                  {FIELDS.map(([field, name]) => (
                    <Field key={field} label={name}>
                      <MoneyInput
                        value={edits.pricesOf(size)[field]}
                        onChange={(price) => edits.type(size, field, price)}
                      />
                    </Field>
                  ))}
                </div>
              </section>
            );
          })}
        </div>
        <ApplyPrices branchId={branchId} hasUnsaved={changed.length > 0} />
      </CardContent>
    </Card>
  );
}

/** The server copies what is stored, not what this screen shows. */
function ApplyPrices({ branchId, hasUnsaved }: { branchId: string; hasUnsaved: boolean }) {
  // Separate from the saving mutation, so its pending state and its reason concern this button
  // alone.
  const applying = useApplyDefaultLockerPricing();
  // Off until switched on, and passed along as overwriteExisting.
  const [overwrites, setOverwrites] = useState(false);
  // Any unsaved size blocks the button: with 120 typed over a stored 100, the lockers would get
  // 100. The mutation's own reason is shown first if there is one.
  return (
    <section className="flex flex-wrap items-center gap-x-8 gap-y-2 rounded-card border border-line p-4">
      <div className="min-w-64 flex-1">
        <h3 className="font-medium">Aplicar Precios a Casilleros Existentes</h3>
        <p className="text-sm text-secondary">
          Actualiza los precios de todos los casilleros existentes usando esta configuración
        </p>
      </div>
      <LabeledSwitch label="Sobrescribir existentes" checked={overwrites} onCheckedChange={setOverwrites} />
      <MayChangePrices>
        <Button
          variant="neutral"
          outline
          isLoading={applying.isPending}
          disabledReason={applying.reason || (hasUnsaved && 'Guarda primero los precios que cambiaste.')}
          onClick={() => applying.mutate({ branchId, overwriteExisting: overwrites })}
        >
          Aplicar Precios
        </Button>
      </MayChangePrices>
    </section>
  );
}
