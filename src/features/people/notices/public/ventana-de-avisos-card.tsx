/** The hours in which the desk may send notices to the member app. */
import { twoDigits } from '@/common/days/clock-times';
import { Field } from '@/common/ui/fields/field';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { useDraft } from '@/common/ui/hooks/use-draft';
import { useAnnouncementWindow } from '../sending/use-announcement-window';
import { NoticeSettingCard } from '../settings/notice-setting-card';
import { useUpdateAnnouncementWindow } from '../settings/use-notice-settings';

/** From 00:00 to 24:00. */
const WINDOW_HOUR_OPTIONS = Array.from({ length: 25 }, (_, hour) => (
  <SelectItem key={hour} value={String(hour)}>{`${twoDigits(hour)}:00`}</SelectItem>
));

/**
 * Edits the stored hours as a draft and saves both together. The opening list ends at 23:00 and
 * the closing list starts at 01:00, yet a pair such as 20 and 8 can still be picked, which is why
 * `isValid` is checked as well.
 */
export function VentanaDeAvisosCard() {
  // `isRead` is split off so that the rest serves both as the draft's source and as the measure of
  // whether anything changed.
  const { isRead, ...stored } = useAnnouncementWindow();
  // The selects deliver strings and convert them with `Number` before calling `change`; as
  // strings, "9" would count as later than "10".
  const [{ start, end }, change] = useDraft(stored);
  const saving = useUpdateAnnouncementWindow();
  // Strict, because the closing hour is excluded: 9 to 9 would be empty, while 8 to 21 allows
  // sending until 20:59. A window across midnight, such as 22 to 6, is refused too.
  const isValid = end > start;
  return (
    <NoticeSettingCard
      title="Horario de avisos"
      description="A qué horas puede el mostrador mandar avisos a la app del socio. Fuera de esta franja el envío se bloquea, aquí y en el servidor."
      note={
        isValid ? (
          `El cierre no se incluye: con las ${twoDigits(end)}:00 configuradas, el último aviso sale a las ${twoDigits(end - 1)}:59.`
        ) : (
          <span className="text-warning">La hora de cierre tiene que ser posterior a la de apertura.</span>
        )
      }
      isRead={isRead}
      isChanged={start !== stored.start || end !== stored.end}
      isValid={isValid}
      isSaving={saving.isPending}
      onSave={() => saving.mutate({ start, end })}
    >
      <div className="grid max-w-sm grid-cols-2 gap-4">
        <Field label="Desde">
          <SelectField
            placeholder="08:00"
            value={String(start)}
            onValueChange={(hour) => change({ start: Number(hour) })}
          >
            {WINDOW_HOUR_OPTIONS.slice(0, -1)}
          </SelectField>
        </Field>
        <Field label="Hasta">
          <SelectField placeholder="21:00" value={String(end)} onValueChange={(hour) => change({ end: Number(hour) })}>
            {WINDOW_HOUR_OPTIONS.slice(1)}
          </SelectField>
        </Field>
      </div>
    </NoticeSettingCard>
  );
}
