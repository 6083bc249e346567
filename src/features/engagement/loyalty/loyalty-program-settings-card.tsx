/** The programme's switch and grace days, and how many members reach each level today. */
import { type SubmitEvent, useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { combineReads, mapRead } from '@/common/async/read';
import { monthsText } from '@/common/rules/loyalty/loyalty-ladder';
import { LOYALTY_GRACE_DAYS_MAX, type LoyaltySettings } from '@/common/rules/loyalty/loyalty-settings';
import { countOf } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { Card, CardContent, CardDescription, CardTitle } from '@/common/ui/display/card';
import { Status } from '@/common/ui/display/status';
import { Alert } from '@/common/ui/feedback/alert';
import { DataView, FailedNotice } from '@/common/ui/feedback/data-view';
import { toast } from '@/common/ui/feedback/toast';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { Switch } from '@/common/ui/fields/switch';
import { GuardedEdits } from '@/common/ui/forms/unsaved-changes-guard';
import { useUserChanges } from '@/common/ui/forms/user-changes';
import { useLoyaltyConfigList, useLoyaltySettings } from './public/use-loyalty-config';
import { countQualifyingMembers, useLoyaltyMonthsDistribution } from './qualifying-members';
import { useSaveLoyaltySettings } from './use-loyalty-changes';

/**
 * Shared by successes and failures, so the newest result replaces the previous message and they
 * don't pile up.
 */
const TOAST_ID = 'loyalty-settings';

/**
 * Keeps no copy of the settings: the switch and the form show what useLoyaltySettings gives, and
 * both save through the same mutation. While one of them is saving, the other can't send a change
 * either.
 */
export function LoyaltyProgramSettingsCard() {
  const { enabled, gracePeriodDays, isLoading, error, refetch } = useLoyaltySettings();
  const { hasAccess: mayEdit } = usePermissionGuard({ access: 'promotions.loyalty.edit' });
  const saving = useSaveLoyaltySettings();

  // Turns both outcomes into a toast, so the promise it returns resolves even after a refusal.
  // GraceDaysForm depends on that to reach its clean-up.
  const save = (change: Partial<LoyaltySettings>, done: string, description?: string) =>
    saving.mutateAsync(change).then(
      () => void toast.success(done, { id: TOAST_ID, description }),
      (failure: Error) => void toast.error(failure.message, { id: TOAST_ID }),
    );

  // Takes the place of the whole card, because without the settings the switch would show the
  // programme as on or off with nothing to support it.
  if (error)
    return (
      <Card>
        <FailedNotice what="los ajustes del programa" message={error.message} retry={refetch} />
      </Card>
    );
  // The switch isn't moved by the click itself but by the stored value, so after a refusal it
  // still shows what holds. The status and the warning wait for the read to finish; otherwise the
  // programme could be called off while its state is still unknown.
  return (
    <Card>
      <CardContent className="grid gap-x-8 gap-y-3 lg:grid-cols-[3fr_2fr]">
        <div className="flex flex-col gap-3">
          <div>
            <div className="mb-1 flex items-center gap-3">
              <CardTitle className="mr-auto">Ajustes del programa</CardTitle>
              {!isLoading && <Status tone={enabled ? 'ok' : 'off'}>{enabled ? 'Activo' : 'Apagado'}</Status>}
              <Switch
                aria-label="Programa de lealtad activo"
                checked={enabled}
                disabled={!mayEdit || isLoading || saving.isPending}
                onCheckedChange={(next) =>
                  save({ enabled: next }, next ? 'Programa de lealtad encendido' : 'Programa de lealtad apagado')
                }
              />
            </div>
            <CardDescription>
              Los meses de lealtad son los meses consecutivos pagados que contarán en la próxima renovación del socio.
              En caja, el descuento se aplica solo cuando es la mejor opción y se redondea al peso hacia abajo.
            </CardDescription>
          </div>
          {!enabled && !isLoading && (
            <Alert kind="warning">
              Con el programa apagado la caja no aplica niveles de lealtad, y ni el escritorio ni la app Nubo muestran
              la racha de tus socios. Los meses se siguen contando.
            </Alert>
          )}
          <GraceDaysForm
            stored={gracePeriodDays}
            mayEdit={mayEdit}
            isLoading={isLoading}
            isSaving={saving.isPending}
            onSave={(days) =>
              save(
                { gracePeriodDays: days },
                'Periodo de gracia guardado',
                'Los meses de lealtad de tus socios se recalculan en segundo plano.',
              )
            }
          />
        </div>
        <QualifyingMembers />
      </CardContent>
    </Card>
  );
}

interface GraceDaysFormProps {
  stored: number;
  mayEdit: boolean;
  isLoading: boolean;
  isSaving: boolean;
  /**
   * Must resolve after a refusal too: submit awaits it without a catch and tidies up afterwards.
   */
  onSave: (days: number) => Promise<void>;
}

/**
 * Shows the stored days until the user types, and then a draft. The draft ends when a save is
 * answered or when the stored value changes beneath it.
 */
function GraceDaysForm({ stored, mayEdit, isLoading, isSaving, onSave }: GraceDaysFormProps) {
  // Null means that nothing was typed. Otherwise it keeps the text along with the stored value
  // that it was typed over.
  const [draft, setDraft] = useState<{ over: number; text: string } | null>(null);
  // Drops a draft whose base has changed: text typed over 15 goes away once 20 is stored. Setting
  // state while rendering makes React render again at once, and the draft is null by then, so this
  // doesn't loop.
  if (draft && draft.over !== stored) setDraft(null);
  // An emptied field is a draft with empty text, which ?? keeps; with || the stored number would
  // jump back in as soon as the user cleared the field.
  const text = draft?.text ?? String(stored);
  // Pairs the text on screen with the stored one, so that GuardedEdits can ask before a difference
  // is lost.
  const edits = useUserChanges(
    () => ({ text }),
    () => ({ text: String(stored) }),
  );
  const days = Number(text);
  // The test for blank text is needed because Number('') is 0, which would pass as zero days. 7.5
  // fails as a fraction and -1 as too low; 0 and the maximum itself are both allowed.
  const isValid = text.trim() !== '' && Number.isInteger(days) && days >= 0 && days <= LOYALTY_GRACE_DAYS_MAX;
  const range = `Entre 0 y ${LOYALTY_GRACE_DAYS_MAX} días`;
  // The first reason that applies is given: out of range, then unchanged, then saving. It ends as
  // false when nothing stands in the way. The comparison is between numbers, so "015" over a
  // stored 15 counts as unchanged.
  const obstacle = !isValid ? range : days === stored ? 'No hay cambios que guardar' : isSaving && 'Guardando…';

  async function submit(event: SubmitEvent) {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    // The same reason that disables the button is checked here, because Enter in the field submits
    // as well.
    if (obstacle) return;
    await onSave(days);
    // Waits for the answer, so that the text still counts as unsaved while the request is on its
    // way.
    edits.forget();
    // After a failure the field shows again what holds.
    setDraft(null);
  }

  // The browser's own validation is off so that the field's message speaks instead. A blank field
  // shows no error, but the button still gives the range as its reason.
  return (
    <form noValidate onSubmit={submit}>
      <GuardedEdits edits={edits}>
        <Field
          label="Periodo de gracia (días)"
          hint="Días que un socio puede tardar en renovar después de vencer sin perder su racha."
          error={!isValid && text.trim() !== '' && range}
        >
          <div className="flex gap-2">
            <Input
              type="number"
              min={0}
              max={LOYALTY_GRACE_DAYS_MAX}
              step={1}
              value={text}
              disabled={!mayEdit || isLoading}
              onChange={({ target }) => setDraft({ over: stored, text: target.value })}
              className="w-28"
            />
            {mayEdit && (
              <Button type="submit" variant="neutral" className="h-10" disabledReason={obstacle}>
                Guardar
              </Button>
            )}
          </div>
        </Field>
      </GuardedEdits>
    </form>
  );
}

/**
 * Reads apart from the settings, so if the levels or the members can't be read, only this panel
 * reports a failure and the switch and the grace days stay usable.
 */
function QualifyingMembers() {
  const reads = combineReads({ tiers: useLoyaltyConfigList(), distribution: useLoyaltyMonthsDistribution() });
  // The counts overlap, since a member belongs to each level reached: with levels at 3 and 6
  // months and members at 3, 5 and 12, they are 3 and 1. Adding them up doesn't give the number of
  // members.
  const counts = mapRead(reads, ({ tiers, distribution }) => countQualifyingMembers(tiers, distribution));
  return (
    <div className="flex min-w-0 flex-col gap-1 rounded-control bg-recessed px-4 py-3">
      <h3 className="text-sm font-medium">Califican hoy</h3>
      <DataView
        read={counts}
        what="los socios que califican"
        empty={<p className="text-secondary">Sin niveles activos</p>}
      >
        {(levels) => (
          <ul aria-label="Califican hoy" className="divide-y divide-line">
            {levels.map(({ id, name, months, members }) => (
              <li key={id} className="flex min-h-8 items-center justify-between gap-4">
                <span className="min-w-0 py-1 wrap-anywhere">
                  {name} <span className="whitespace-nowrap text-secondary">· {monthsText(months)}</span>
                </span>
                <span className="shrink-0 font-medium tabular-nums">{countOf(members, 'socio', 'socios')}</span>
              </li>
            ))}
          </ul>
        )}
      </DataView>
    </div>
  );
}
