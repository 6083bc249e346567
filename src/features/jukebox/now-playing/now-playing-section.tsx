/** In the settings tab: whether members see what this computer plays, and from which player it is taken. */
import { RefreshCw } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useGymContext } from '@/common/session/use-gym-context';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Alert } from '@/common/ui/feedback/alert';
import { LabeledSwitch } from '@/common/ui/fields/labeled-switch';
import { RadioGroup, RadioItem } from '@/common/ui/fields/radio-group';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { useBranches } from '@/features/settings/branches/public/branches';
import { SettingsCard } from '@/features/settings/layout/public/settings-cards';
import type { NowPlayingReaderState, NowPlayingStatus } from '@main/bridge/types/now-playing.types';
import { useNowPlaying } from './now-playing-store';
import { isBrowserTabsSource, nowPlayingSummary, sourceDetailText, sourceOptions } from './source-options';
import { useNowPlayingSources, useSaveNowPlayingConfig } from './use-now-playing-actions';

/**
 * Keyed by the reader's state type, so a new state doesn't compile until it has a text here. The
 * text tells what the reader is doing, which is separate from the switch: the setting can be on
 * while the reader is still starting or unavailable.
 */
const READER_STATE_TEXTS: Record<NowPlayingReaderState, string> = {
  off: 'Apagado: no se le enseña nada a los socios. Esta página sólo lee una vez lo que suena, para listar los reproductores.',
  starting: 'Arrancando el lector…',
  reading: 'Leyendo cada 5 s.',
  unavailable:
    'No disponible en esta computadora: no se pudo leer qué reproduce Windows. No se le enseña nada a los socios.',
};

const TITLE = 'Sonando ahora en esta computadora';

/** Nothing outside the desktop program, where nobody ever tells the status. */
export function NowPlayingSection() {
  // Selects the status alone, so answers, disputes and other changes in the store don't render
  // this section again.
  const status = useNowPlaying((state) => state.status);
  // Asked before the early return below, because React needs the same hooks to run on every
  // render, also while there is no status yet.
  const { hasAccess } = usePermissionGuard({ access: 'settings.workstation' });
  if (!status) return null;
  return hasAccess ? (
    <NowPlayingSettingsCard status={status} />
  ) : (
    <NowPlayingReadOnlyCard summary={nowPlayingSummary(status)} />
  );
}

/**
 * Gets only the finished summary and no way to save, so it can't change anything.
 */
const NowPlayingReadOnlyCard = ({ summary }: { summary: string }) => (
  <SettingsCard title={TITLE}>
    <p className="font-medium">{summary}</p>
    <div className="text-sm text-secondary">
      <p>
        Les enseña a los socios con check-in de hoy qué canción suena. Se configura por computadora, no para todo el
        gimnasio.
      </p>
      <p>No tienes permiso para cambiarlo.</p>
    </div>
  </SettingsCard>
);

const Block = ({
  title,
  id,
  action,
  children,
}: {
  title: string;
  /**
   * Goes on the heading, so that a control inside the block can take the heading as its accessible
   * name through `aria-labelledby`.
   */
  id?: string;
  /**
   * Sits beside the heading and outside the children, so it stays in place while the content below
   * changes, as the search button does during loading.
   */
  action?: ReactNode;
  children: ReactNode;
}) => (
  <div className="flex flex-col gap-1.5">
    <div className="flex min-h-8 items-center gap-2">
      <h3 id={id} className="font-medium">
        {title}
      </h3>
      {action}
    </div>
    {children}
  </div>
);

/**
 * Renders a paragraph, so its children should be text or inline elements; a block element inside
 * would be invalid HTML.
 */
const Help = ({ children }: { children: ReactNode }) => <p className="text-sm text-secondary">{children}</p>;

/**
 * Keeps no copy of the settings. Each control shows the value in `status.config` and saves its own
 * field at once, for example `{ enabled: false }`, without sending the others. There is no save
 * button and nothing to undo after a failure: the control goes on showing the stored value until a
 * new status arrives.
 */
function NowPlayingSettingsCard({ status }: { status: NowPlayingStatus }) {
  const { config, reader, sourceLabel } = status;
  // A branch in the session leaves nothing to choose, so the field for this computer's own branch
  // appears only without one. The card in the queue gives the two the same precedence.
  const { branchId: sessionBranchId } = useGymContext();
  // One mutation serves all the controls, so a save started by any of them locks both switches and
  // the list of players until it ends.
  const save = useSaveNowPlayingConfig();
  return (
    <SettingsCard
      title={TITLE}
      description="Los socios con check-in de hoy ven en su app qué canción está sonando en el gimnasio, y pueden votarla o proponerla. Se toma de lo que reproduce esta computadora: se configura por computadora, no para todo el gimnasio."
    >
      <LabeledSwitch
        label="Mostrar a los socios lo que suena"
        help={
          config.enabled
            ? 'Encendido: se le enseña a los socios lo que reproduzca la fuente elegida.'
            : 'Apagado: esta computadora no le enseña nada a los socios.'
        }
        checked={config.enabled}
        disabled={save.isPending}
        onCheckedChange={(enabled) => save.mutate({ enabled })}
      />
      <SourceChoice
        status={status}
        disabled={save.isPending}
        onChoose={(sourceAppId) => save.mutate({ sourceAppId })}
      />
      {isBrowserTabsSource(sourceLabel) && (
        <Alert kind="warning">
          Con las pestañas del navegador, un video que alguien abra en el mostrador saldría en la app de los socios.
          Mejor abrir YouTube Music en su ventana propia y elegirla aquí.
        </Alert>
      )}
      <Block title="Sucursal de esta computadora">
        {sessionBranchId ? (
          <Help>La de tu sesión. No hay nada que elegir.</Help>
        ) : (
          <BranchChoice branchId={config.branchId} onChoose={(branchId) => save.mutate({ branchId })} />
        )}
      </Block>
      <LabeledSwitch
        label="Marcar «Ya sonó» sola"
        help={
          config.autoResolve
            ? 'Encendido: si suena una canción pedida en la Cola y nadie la marca en 30 s, se marca sola. Sólo con coincidencia segura; si sólo se parece, Desk pregunta.'
            : 'Apagado: recepción marca «Ya sonó» a mano. Desk sólo resalta el pedido que coincide.'
        }
        checked={config.autoResolve}
        disabled={save.isPending}
        onCheckedChange={(autoResolve) => save.mutate({ autoResolve })}
      />
      <Block title="Estado">
        <Help>{READER_STATE_TEXTS[reader]}</Help>
      </Block>
    </SettingsCard>
  );
}

interface SourceChoiceProps {
  /**
   * The whole status is needed, not just the chosen id: the options are built from it together
   * with the search result, so that a chosen player which is closed now can still be listed.
   */
  status: NowPlayingStatus;
  /**
   * Locks the choice but not the search button, which changes no setting.
   */
  disabled: boolean;
  onChoose: (appId: string) => void;
}

/**
 * Offers the players found by the search and reports the choice upward; saving is left to the
 * parent. While the first search runs a notice stands in for the list. A later search keeps the
 * list on screen and shows its progress only on the button.
 */
function SourceChoice({ status, disabled, onChoose }: SourceChoiceProps) {
  // Ties the heading to the radio group, and stays unique even if the section is rendered twice on
  // a page.
  const id = useId();
  const sources = useNowPlayingSources();
  // An error empties the list even if players from an earlier search are still held. With VLC
  // found before and a failed new search, VLC goes and the error text takes its place, because
  // that text is shown only when nothing was found. The chosen player can still appear, since it
  // comes from the status.
  const found = sources.error ? [] : (sources.data ?? []);
  return (
    <Block
      id={id}
      title="De dónde se toma"
      action={
        <IconButton
          icon={<RefreshCw aria-hidden />}
          isLoading={sources.isFetching}
          label="Volver a buscar reproductores"
          onClick={() => void sources.refetch()}
        />
      }
    >
      <Help>
        Los reproductores que hay ahora en esta computadora. Abre YouTube Music en su ventana propia (el acceso directo
        «YouTube Music») para que llegue con nombre propio.
      </Help>
      {sources.isLoading ? (
        <Help>Buscando reproductores…</Help>
      ) : (
        <>
          <RadioGroup
            aria-labelledby={id}
            value={status.config.sourceAppId ?? ''}
            disabled={disabled}
            onValueChange={onChoose}
          >
            {sourceOptions(found, status).map((option) => (
              <RadioItem key={option.appId} value={option.appId} description={sourceDetailText(option)} card>
                {option.label}
              </RadioItem>
            ))}
          </RadioGroup>
          {found.length === 0 && (
            <Help>{sources.error?.message ?? 'No hay ningún reproductor abierto. Pon música y vuelve a buscar.'}</Help>
          )}
        </>
      )}
    </Block>
  );
}

/**
 * Stands in for the session's branch. A null `branchId` leaves the placeholder showing, and a
 * choice is handed to the parent at once, which saves it for this computer.
 */
function BranchChoice({ branchId, onChoose }: { branchId: string | null; onChoose: (branchId: string) => void }) {
  // The list is mapped without a check, so useBranches has to give an array also while loading and
  // after a failure. The error is shown in the field itself, and the help text below stays either
  // way.
  const { data: branches, error } = useBranches(useGymContext().gymId);
  return (
    <>
      <SelectField
        aria-label="Sucursal de esta computadora"
        placeholder="Elige la sucursal"
        value={branchId}
        onValueChange={onChoose}
        error={error && 'No se pudieron leer las sucursales.'}
        className="max-w-72"
      >
        {branches.map(({ id, name }) => (
          <SelectItem key={id} value={id}>
            {name}
          </SelectItem>
        ))}
      </SelectField>
      <Help>Tu sesión no trae sucursal. Sin elegir una, no se le enseña nada a los socios.</Help>
    </>
  );
}
