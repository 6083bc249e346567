/** The message at the end of the branch's sale tickets. */
import { messageForUser } from '@/common/async/action-error';
import { toast } from '@/common/ui/feedback/toast';
import { Field } from '@/common/ui/fields/field';
import { Textarea } from '@/common/ui/fields/textarea';
import { useDraft } from '@/common/ui/hooks/use-draft';
import { Inset, Note, SettingsCard } from '@/features/settings/layout/public/settings-cards';
import { NOTHING_TO_SAVE, SaveButton, SettingsForm } from '@/features/settings/layout/public/settings-form';
import { RefreshButton } from '@/features/settings/layout/public/settings-page';
import { useTicketBranding, useUpdateTicketFooter } from '@/features/settings/ticket-branding/public/use-branding';

/**
 * Limits what can be typed, before trimming, and fills in the number in the hint.
 */
const MAX_FOOTER_LENGTH = 200;

/**
 * The draft holds two values: `text`, what the field shows, and `saved`, what it is compared with.
 * Their difference alone decides whether leaving asks first and whether the button is enabled. The
 * comparison is exact, so "Gracias" with a blank added counts as a change.
 */
export function TicketFooterCard({ branchId }: { branchId: string }) {
  const branding = useTicketBranding(branchId);
  const update = useUpdateTicketFooter();
  // No row, a row without a message and data not loaded yet all become the empty text, so the
  // field always has a string.
  const stored = branding.data?.ticketFooterMessage ?? '';
  // `saved` runs ahead of the replica, which gets the new footer only with the sync.
  const [{ text, saved }, change] = useDraft({ text: stored, saved: stored });

  // Handles its own failure, because `SettingsForm` calls it without waiting for the promise.
  async function save() {
    const trimmed = text.trim();
    try {
      // A message of blanks is stored as null: "  " is trimmed to an empty string, and `||` turns
      // that into null.
      await update.mutateAsync({ branchId, ticketFooterMessage: trimmed || null });
      // Sets both values to the trimmed text, so the form stops counting as unsaved at once. The
      // field is read-only while the request runs; otherwise this would overwrite what was typed
      // in the meantime.
      change({ text: trimmed, saved: trimmed });
      toast.success('Mensaje de ticket guardado');
    } catch (error) {
      // The draft is left as it was, so the text is still there for another try.
      toast.error(messageForUser(error, 'Error al guardar el mensaje'));
    }
  }

  return (
    <SettingsCard
      title="Mensaje del Ticket"
      description="Personaliza el mensaje que aparece al final de cada ticket"
      actions={
        <RefreshButton label="Actualizar el mensaje" isLoading={branding.isLoading} onRefresh={branding.refetch} />
      }
      stored={{ read: branding, what: 'el mensaje' }}
    >
      <SettingsForm access="settings.printer_config.branding" onSave={save} isUnsaved={text !== saved}>
        <Field
          label="Mensaje de pie de ticket"
          hint={`Texto personalizado que aparecerá al final del ticket. Puedes usar saltos de línea (máx. ${MAX_FOOTER_LENGTH} caracteres)`}
        >
          <Textarea
            rows={4}
            maxLength={MAX_FOOTER_LENGTH}
            placeholder={'Ej:\n¡Gracias por tu preferencia!\n\nwww.migimnasio.example'}
            value={text}
            readOnly={update.isPending}
            onChange={({ target }) => change({ text: target.value })}
            className="resize-none"
          />
        </Field>
        <Inset>
          <Note title="Configuración Compartida">
            Este mensaje se sincroniza entre todos los terminales de la sucursal. Aparecerá en los tickets de todos los
            puntos de venta.
          </Note>
        </Inset>
        <SaveButton isLoading={update.isPending} disabledReason={text === saved && NOTHING_TO_SAVE}>
          Guardar Mensaje
        </SaveButton>
      </SettingsForm>
    </SettingsCard>
  );
}
