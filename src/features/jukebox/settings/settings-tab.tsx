/** Activates the jukebox for the gym's members or pauses it, and holds what this computer shows them. */
import { Settings } from 'lucide-react';
import { useId, useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { type OnlineOnlyAction, useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { Card } from '@/common/ui/display/card';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { Notice } from '@/common/ui/feedback/notice';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { toast } from '@/common/ui/feedback/toast';
import { Switch } from '@/common/ui/fields/switch';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { useFocusWhenBack } from '@/common/ui/hooks/use-focus-when-back';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import type { JukeboxSettings } from '../client/jukebox-records';
import { NowPlayingSection } from '../now-playing/now-playing-section';
import { JukeboxAlert, StatusPill } from '../songs/jukebox-notices';
import { JukeboxNotEnabledPanel } from '../songs/song-pieces';
import {
  activationDialogText,
  activationFailureText,
  activationResultText,
  activationSinceText,
  settingsViewState,
  useJukeboxSettings,
  useSetJukeboxActive,
} from './jukebox-settings';

/**
 * Only the not-enabled state replaces the whole tab. In the other states the now-playing section
 * stays below the card, so trouble with reading the settings does not take it away.
 */
export function JukeboxSettingsTab() {
  const query = useJukeboxSettings();
  // The state has exactly one kind, so one of the branches in the card is drawn at a time. The
  // query itself is still needed for the retry button.
  const state = settingsViewState(query);
  if (state.kind === 'apagada') return <JukeboxNotEnabledPanel />;
  return (
    <div className="flex flex-col gap-3">
      <Card aria-label="La Rockola para tus socios" aria-busy={state.kind === 'cargando' || undefined} className="p-4">
        {state.kind === 'cargando' && <SkeletonLines />}
        {state.kind === 'listo' && <Activation settings={state.settings} />}
        {state.kind === 'sin-ruta' && (
          <Notice
            icon={<Settings aria-hidden />}
            title="Todavía no se puede activar ni pausar desde aquí"
            description="El servicio aún no tiene este ajuste. Estará disponible en cuanto se actualice; mientras tanto la Rockola sigue como está."
          />
        )}
        {state.kind === 'error' && (
          <JukeboxAlert action={<RetryButton isLoading={query.isFetching} onClick={() => void query.refetch()} />}>
            {state.message}
          </JukeboxAlert>
        )}
      </Card>
      <NowPlayingSection />
    </div>
  );
}

/**
 * A flick of the switch changes nothing yet: it puts the wanted state into asking, the dialog
 * confirms it, and only then is the mutation run. Its answer updates the cached settings, which
 * come back here as a prop.
 */
function Activation({ settings }: { settings: JukeboxSettings }) {
  const zone = useGymTimeZone();
  const network = useOnlineOnlyAction();
  const { hasAccess: mayChange } = usePermissionGuard({ access: 'jukebox.settings.edit' });
  // Holds the wanted state itself. If the settings are read anew while the dialog is open, the
  // question and the request still mean what the user asked for.
  const asking = useDialogFor<{ activate: boolean }>();
  const [failure, setFailure] = useState<string | null>(null);
  // Refused changes arrive here as well, since the action returns its errors as a result instead
  // of throwing. That is why result.ok has to be checked.
  const changing = useSetJukeboxActive({
    onSuccess(result, activate) {
      // The toast names the state that the server returned, not the one asked for. A failure goes
      // into the card instead, where it stays until the next request.
      if (result.ok) toast.success(activationResultText(result.value.data.settings.active));
      else setFailure(activationFailureText(result.error, activate));
    },
  });
  // The dialog is rendered even when nothing has been asked, so the texts need a value then.
  // Falling back to false gives the pause texts.
  const texts = activationDialogText(asking.subject?.activate ?? false);
  return (
    <>
      <ActivationRow
        settings={settings}
        zone={zone}
        mayChange={mayChange}
        isBusy={changing.isPending}
        network={network}
        onRequest={(activate) => {
          // Clears the message of the previous try, so that an old failure is not read as the
          // answer to the new question.
          setFailure(null);
          asking.show({ activate });
        }}
      />
      {failure && (
        <div className="mt-3">
          <JukeboxAlert>{failure}</JukeboxAlert>
        </div>
      )}
      <div className="mt-3 border-t border-line pt-3 text-sm text-secondary">
        <p>Pausada, tus socios dejan de ver la Rockola en la app y no les llega ningún aviso.</p>
        <p>Recepción sigue igual: revisa propuestas, arma la lista oficial y atiende la Cola.</p>
      </div>
      <ConfirmDialog
        {...asking.dialog}
        title={texts.titulo}
        description={texts.texto}
        actionLabel={texts.accion}
        disabledReason={network.reason}
        onConfirm={() => changing.mutate(asking.subject!.activate)}
      />
    </>
  );
}

interface ActivationRowProps {
  settings: JukeboxSettings;
  zone: string;
  /**
   * Without this permission the switch stays visible but disabled, and a line in the help text
   * says why.
   */
  mayChange: boolean;
  /**
   * True while the change is being sent. It disables the switch and shows the spinner beside it.
   */
  isBusy: boolean;
  network: OnlineOnlyAction;
  /** The switch itself only moves once the server has answered. */
  onRequest: (activate: boolean) => void;
}

/**
 * The switch is controlled by settings.active. Flicking it only calls onRequest, so it stays where
 * it is when the user cancels or the server refuses.
 */
function ActivationRow({ settings, zone, mayChange, isBusy, network, onRequest }: ActivationRowProps) {
  // One id serves for three: the switch has it as it is, the label and the help text add a suffix.
  // Through them the switch gets its name and its description.
  const id = useId();
  const { active } = settings;
  // The switch is disabled during a change, and a disabled button can lose the keyboard focus. The
  // hook gets the busy flag and the ref to deal with that.
  const control = useFocusWhenBack<HTMLButtonElement>(isBusy);
  const since = activationSinceText(settings, zone);
  // The offline reason is given as a title only to those who may change the setting; for the
  // others the missing permission is the reason that counts. Any one of three things disables the
  // switch: no permission, a running change or a blocked network.
  return (
    <div className="flex items-center gap-4">
      <div className="min-w-0 flex-1">
        <div className="flex flex-wrap items-center gap-2">
          <label htmlFor={id} id={`${id}-label`} className="font-medium">
            La Rockola para tus socios
          </label>
          <StatusPill tono={active ? 'ok' : 'aviso'}>{active ? 'Activa' : 'Pausada'}</StatusPill>
        </div>
        <p>{active ? 'Tus socios la ven en la app de Nubo.' : 'Tus socios no la ven en la app de Nubo.'}</p>
        <div id={`${id}-help`} className="text-sm text-secondary">
          {since && <p>{since}</p>}
          {!mayChange && <p>No tienes permiso para activarla ni pausarla.</p>}
        </div>
      </div>
      {isBusy && <LoadingSpinner size="sm" />}
      <Switch
        ref={control}
        id={id}
        aria-labelledby={`${id}-label`}
        aria-describedby={`${id}-help`}
        title={mayChange ? network.reason : undefined}
        checked={active}
        disabled={!mayChange || isBusy || network.blocked}
        onCheckedChange={onRequest}
      />
    </div>
  );
}
