/** Whether members may answer the e-mails sent in the gym's name, and where their answers arrive. */
import { z } from 'zod';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { LabeledSwitch } from '@/common/ui/fields/labeled-switch';
import { useDraft } from '@/common/ui/hooks/use-draft';
import { NoticeSettingCard, useMayChangeNoticeSettings } from '../settings/notice-setting-card';
import { useMemberEmailReply, useUpdateMemberEmailReply } from '../settings/use-notice-settings';

/**
 * Expects an address already trimmed. A filled one is checked even with replies switched off,
 * because it is saved all the same; an empty one is a problem only while replies are on.
 */
function problemOf(enabled: boolean, address: string): string | null {
  if (address) return z.regexes.email.test(address) ? null : 'No es un correo válido.';
  return enabled ? 'Escribe el correo al que llegan las respuestas.' : null;
}

/**
 * The stored setting seeds a draft, the draft gives the cleaned address, and that address is what
 * is validated, compared and saved.
 */
export function CorreoASociosCard() {
  const stored = useMemberEmailReply();
  const storedAddress = stored.email ?? '';
  // The draft keeps the text exactly as typed, so the input does not change under the user's
  // cursor.
  const [{ enabled, typed }, change] = useDraft({ enabled: stored.enabled, typed: storedAddress });
  const saving = useUpdateMemberEmailReply();
  // Also locked while saving, so the fields cannot drift from the values on their way to the
  // server.
  const disabled = !useMayChangeNoticeSettings() || saving.isPending;

  // Spaces and capitals are dropped before comparing, and the stored address is lowercased too, so
  // retyping it in capitals does not count as a change.
  const address = typed.trim().toLowerCase();
  const problem = problemOf(enabled, address);
  return (
    <NoticeSettingCard
      title="Correo a los socios"
      description="Los correos a tus socios llevan el nombre del gimnasio. Aquí decides si pueden responderlos."
      note={
        enabled
          ? 'Si un socio contesta un correo del gimnasio, la respuesta llega a este correo.'
          : 'Los socios ven el correo como «no-responder»; si contestan, nadie lo recibe.'
      }
      isRead={stored.isRead}
      isChanged={enabled !== stored.enabled || address !== storedAddress.toLowerCase()}
      isValid={!problem}
      isSaving={saving.isPending}
      onSave={() => saving.mutate({ enabled, email: address })}
    >
      <div className="flex max-w-sm flex-col gap-2">
        <LabeledSwitch
          label="Permitir que los socios respondan los correos"
          checked={enabled}
          disabled={disabled}
          onCheckedChange={(checked) => change({ enabled: checked })}
        />
        <Field label="Las respuestas llegan a" error={problem}>
          <Input
            type="email"
            placeholder={stored.sugerencia || 'contacto@tugimnasio.example'}
            value={typed}
            disabled={disabled}
            onChange={({ target }) => change({ typed: target.value })}
          />
        </Field>
      </div>
    </NoticeSettingCard>
  );
}
