/** The editor of the days for which an expired member stays on a terminal that is running out of room. */
import { type FormEvent, useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { MAX_RETENTION_DAYS, parseRetentionDays } from '@/common/rules/access/terminal-retention';
import { Button } from '@/common/ui/controls/button';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { toast } from '@/common/ui/feedback/toast';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { useTerminalRetention, useUpdateTerminalRetention } from '../public/use-terminal-retention';

/**
 * Zero gets its own sentence, because it means no guaranteed stay and not a stay counted in days.
 */
const savedText = (days: number) =>
  days === 0
    ? 'Guardado: un socio vencido se podrá sacar del terminal en cuanto haga falta el sitio.'
    : `Guardado: un socio vencido se conserva ${days} días en el terminal.`;

export function TerminalRetentionCard() {
  const { dias, isLoading } = useTerminalRetention();
  const saving = useUpdateTerminalRetention();
  // Without this access the card still shows the days, but it has no button and `save` does
  // nothing.
  const maySave = usePermissionGuard({ access: 'settings.access_control.retention' }).hasAccess;
  // Remembers which saved value the text was typed over, so that a change of the saved value can
  // be noticed.
  const [draft, setDraft] = useState({ over: dias, text: String(dias) });
  // Resets the draft during render, so the old text isn't painted first. If `dias` goes from 0 to
  // 30, `over` is 0 and the text becomes "30"; on the next pass they match and it stops. Typing
  // that wasn't saved is dropped when the saved value changes.
  if (draft.over !== dias) setDraft({ over: dias, text: String(dias) });

  // Null means that the text isn't a valid number of days. Zero is valid, so the checks compare
  // with null and don't test for truth.
  const days = parseRetentionDays(draft.text);
  // False when the text is valid, so the same value serves as the field's error and as the
  // button's reason for being disabled.
  const invalidText = days === null && `Escribe un número entero de 0 a ${MAX_RETENTION_DAYS}.`;

  async function save(event: FormEvent) {
    event.preventDefault();
    // Repeats the button's conditions, since Enter in the field can submit the form even when no
    // button is rendered.
    if (!maySave || days === null || days === dias) return;
    try {
      // Announces the days in the answer, not the ones typed, so the message tells what was
      // stored.
      toast.success(savedText((await saving.mutateAsync(days)).terminalRetentionDays));
    } catch (error) {
      // The draft is left as typed, so the same value can be submitted again.
      toast.error((error as Error).message);
    }
  }

  return (
    <Card>
      <CardHeader className="flex-col">
        <CardTitle>Socios vencidos en el terminal</CardTitle>
        <CardDescription>
          En el terminal caben 1 500 personas. Cuando está por llenarse, se saca primero a quien lleva más tiempo
          vencido —nunca a un socio vigente ni al personal—. Quien regrese después registra su huella de nuevo en
          recepción.
        </CardDescription>
      </CardHeader>
      <CardContent>
        <form noValidate onSubmit={save} className="flex items-start gap-2">
          <Field label="Conservar a un vencido durante (días)" error={invalidText} className="w-64">
            <Input
              type="number"
              min={0}
              max={MAX_RETENTION_DAYS}
              step={1}
              value={draft.text}
              disabled={isLoading || saving.isPending}
              onChange={({ target }) => setDraft({ over: dias, text: target.value })}
            />
          </Field>
          {maySave && (
            <Button
              type="submit"
              variant="neutral"
              className="mt-5 h-10"
              isLoading={saving.isPending}
              disabledReason={invalidText || (days === dias && 'No hay cambios que guardar')}
            >
              {saving.isPending ? 'Guardando…' : 'Guardar'}
            </Button>
          )}
        </form>
        <p className="text-xs text-secondary">
          Aplica a todo el gimnasio. Con 0, un vencido se puede sacar en cuanto haga falta el sitio.
        </p>
      </CardContent>
    </Card>
  );
}
