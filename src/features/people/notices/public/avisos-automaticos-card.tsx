/** Which notices the server sends by itself through the member app, and whether the app takes them. */
import { Bell } from 'lucide-react';
import { Alert } from '@/common/ui/feedback/alert';
import { LabeledSwitch } from '@/common/ui/fields/labeled-switch';
import { useDraft } from '@/common/ui/hooks/use-draft';
import type { AutomaticNoticesAvailability } from '../sending/gym-announcements-service';
import { NoticeSettingCard, useMayChangeNoticeSettings } from '../settings/notice-setting-card';
import { useSaveAutomaticNotices } from '../settings/use-notice-settings';
import { useAutomaticNotices, useDisponibilidadDeAvisos } from './use-automatic-notices';

/**
 * Shown under a single switch when the gym is connected but the app does not accept that kind of
 * notice yet.
 */
const AUTOMATIC_NOTICE_WAITING_TEXT =
  'Tu Nubo todavía no confirma que admite este aviso; empezará a salir solo en cuanto lo haga.';

type Availability = AutomaticNoticesAvailability | null;

/**
 * Reduces the connection to one state name. Loading is tested first, because a missing partner
 * means "unknown" only once the request has ended, and acceptance counts only when connected.
 */
function automaticNoticesAvailability(partner: Availability, isLoading: boolean) {
  if (isLoading) return 'cargando';
  if (!partner) return 'desconocida';
  if (!partner.connected) return 'sin-nubo';
  // The number of accepted kinds is the index into the list below: none gives 0, "esperando"; the
  // renewal reminder alone gives 1 + 0 = 1, "parcial"; both give 2, "lista".
  const accepted = Number(partner.acceptsRenewalReminder) + Number(partner.acceptsBirthdayGreeting);
  return (['esperando', 'parcial', 'lista'] as const)[accepted];
}

/**
 * Just the states that deserve a warning for the whole card have a text. The others look up
 * undefined and show no alert; a kind not yet accepted is explained beside its own switch.
 */
const STATUS_TEXTS: Partial<Record<string, string>> = {
  desconocida: 'No se pudo comprobar la conexión con Nubo. Los interruptores se guardan igual.',
  'sin-nubo':
    'Este gimnasio no tiene Nubo conectado: por ahora no se manda ninguno. Puedes dejarlos listos para cuando lo conectes.',
};

/**
 * Edits a draft of the two switches and saves them together as a pair. The connection affects the
 * texts but not whether the switches work, so a gym can set them before it is connected.
 */
export function AvisosAutomaticosCard() {
  const { isRead, membershipReminder, birthdayGreeting } = useAutomaticNotices();
  const stored = { membershipReminder, birthdayGreeting };
  const [edited, change] = useDraft(stored);
  const { disponibilidad: partner, isLoading } = useDisponibilidadDeAvisos();
  const saving = useSaveAutomaticNotices();
  // The hook has to remain the left operand: on the right of || it would be skipped during a save,
  // and React requires the same hooks on every render. Blocking the switches while saving keeps
  // the draft equal to what was sent.
  const disabled = !useMayChangeNoticeSettings() || saving.isPending;

  // Compared field by field because stored is a new object on each render. Turning a switch on and
  // off again therefore counts as no change.
  const isChanged = edited.membershipReminder !== membershipReminder || edited.birthdayGreeting !== birthdayGreeting;
  const availability = automaticNoticesAvailability(partner, isLoading);
  // The assertion holds because the index is a sum of two booleans and stays between 0 and 2.
  const statusText = STATUS_TEXTS[availability!];
  return (
    <NoticeSettingCard
      data-disponibilidad={availability}
      title="Avisos automáticos por Nubo"
      icon={<Bell aria-hidden />}
      description="Los recibe solo el socio con la app Nubo vinculada, a las 10:00 —o al abrir el horario de avisos, si las 10:00 quedan fuera—. A los demás, recepción les sigue avisando a mano."
      isRead={isRead}
      isChanged={isChanged}
      isSaving={saving.isPending}
      onSave={() => saving.mutate(edited)}
    >
      {statusText && (
        <Alert kind="warning" className="mb-2">
          {statusText}
        </Alert>
      )}
      <LabeledSwitch
        label="Recordatorio de vencimiento"
        help={
          <NoticeHelp isWaiting={partner?.connected && !partner.acceptsRenewalReminder}>
            3 días antes y el día que vence su membresía, para que renueve antes de que no lo dejen entrar.
          </NoticeHelp>
        }
        checked={edited.membershipReminder}
        disabled={disabled}
        onCheckedChange={(checked) => change({ membershipReminder: checked })}
      />
      <LabeledSwitch
        label="Felicitación de cumpleaños"
        help={
          <NoticeHelp isWaiting={partner?.connected && !partner.acceptsBirthdayGreeting}>
            El día de su cumpleaños, de parte del gimnasio.
          </NoticeHelp>
        }
        checked={edited.birthdayGreeting}
        disabled={disabled}
        onCheckedChange={(checked) => change({ birthdayGreeting: checked })}
      />
    </NoticeSettingCard>
  );
}

/**
 * isWaiting is undefined while there is no answer about the connection and false when the gym is
 * not connected; in both cases the note stays out.
 */
const NoticeHelp = ({ isWaiting, children }: { isWaiting: boolean | undefined; children: string }) => (
  <>
    {children}
    {isWaiting && <span className="block text-warning">{AUTOMATIC_NOTICE_WAITING_TEXT}</span>}
  </>
);
