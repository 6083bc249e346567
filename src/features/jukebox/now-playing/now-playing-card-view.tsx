/** Draws what this computer plays, who sees it, and what the server asks about it. */
import { Radio } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '@/common/ui/controls/button';
import { Card } from '@/common/ui/display/card';
import { onFirstClick } from '@/common/ui/double-clicks';
import type { NowPlayingStatus, NowPlayingTrack } from '@main/bridge/types/now-playing.types';
import type { NowPlayingMatch } from '../client/jukebox-records';
import { ConfigureButton, StatusPill } from '../songs/jukebox-notices';
import { queueRequestNote, SONG_PLACE_LABELS } from '../songs/jukebox-texts';
import { SongAvatar } from '../songs/song-pieces';
import type { NowPlayingProblem } from './now-playing-store';

interface QueuedRequest {
  /** How many members ask for the song. */
  cuantos: number;
  /** Until the server tells them; null when it won't do so by itself. */
  segundos: number | null;
}

/** What the queue tab gives the card. */
export interface QueueRowProps {
  /** The song of the queue that surely plays. */
  pedido: QueuedRequest | null;
  /**
   * The optional callbacks are switches too: without one, its button isn't drawn.
   */
  onAvisarAlPedido?: (() => void) | undefined;
  onNoEsElPedido?: (() => void) | undefined;
  /**
   * Disables both buttons of the request's row.
   */
  pedidoBloqueado: boolean;
  /**
   * Given to «Avisar ya» alone, as the reason why it's disabled.
   */
  motivoBloqueo?: string | undefined;
  /** A song of the queue that is being compared with what the player shows. */
  comprobando: { title: string } | null;
  onCancelarComprobacion?: (() => void) | undefined;
}

export interface NowPlayingCardViewProps extends QueueRowProps {
  status: NowPlayingStatus;
  /** Staff said that this song plays; the player doesn't show it. */
  aMano: boolean;
  /**
   * False while no branch is chosen for this computer; the song then isn't told to members.
   */
  haySucursal: boolean;
  /** "Ver como": nothing is sent. */
  enVistaPrevia: boolean;
  /**
   * A `sure` match adds a phrase to the song's line, a `likely` one asks staff about it, and any
   * other level draws nothing.
   */
  match: NowPlayingMatch | null;
  /**
   * Three values have a text of their own in `deliveryOf`; any other counts as no problem.
   */
  problema: NowPlayingProblem;
  /**
   * Without it there is neither the button that hides the song nor the question about a likely
   * match.
   */
  puedeAtender: boolean;
  puedeConfigurar: boolean;
  /** A change of the settings or an answer is on its way. */
  ocupado: boolean;
  /** Marked as playing while the player shows another song. */
  noCoincide: { title: string; artist: string } | null;
  /**
   * Gets the state that is wanted, not the present one: `true` hides the song.
   */
  onOcultar: (hidden: boolean) => void;
  onResponder: (answer: 'same' | 'different') => void;
  onConfigurar?: (() => void) | undefined;
  onTerminarLoMarcado?: (() => void) | undefined;
  onEsLaMisma?: (() => void) | undefined;
  onMeEquivoque?: (() => void) | undefined;
}

interface NowPlayingNoticeProps {
  titulo: string;
  detalle?: string | null;
  estado?: ReactNode;
  accion?: ReactNode;
}

/**
 * Passes its clicks through `onFirstClick`, so build new buttons of this card with it and not with
 * a bare `Button`.
 */
const SmallButton = (props: {
  onClick: () => void;
  disabled?: boolean;
  reason?: string | undefined;
  children: string;
}) => (
  <Button
    variant="neutral"
    size="small"
    disabled={props.disabled}
    disabledReason={props.reason}
    onClick={onFirstClick(props.onClick)}
  >
    {props.children}
  </Button>
);

const Frame = ({ children }: { children: ReactNode }) => <Card aria-label="Sonando ahora">{children}</Card>;

interface MainRowProps extends NowPlayingNoticeProps {
  icono: ReactNode;
}

/**
 * Shared by the notices and the song, which differ in the icon. The text keeps a minimum width, so
 * on a narrow card the pill and the buttons wrap below it instead of squeezing it. An empty or
 * null `detalle` leaves out its line.
 */
const MainRow = ({ icono, titulo, detalle, estado, accion }: MainRowProps) => (
  <div className="flex flex-wrap items-center gap-x-3 gap-y-2 px-4 py-3">
    {icono}
    <div className="min-w-56 flex-1">
      <p className="text-xs text-secondary">Sonando ahora</p>
      <p className="font-medium">{titulo}</p>
      {detalle && <p className="text-sm text-secondary">{detalle}</p>}
    </div>
    <div className="flex flex-wrap items-center gap-2">
      {estado}
      {accion}
    </div>
  </div>
);

const NowPlayingNotice = (props: NowPlayingNoticeProps) => (
  <Frame>
    <MainRow
      {...props}
      icono={
        <span
          aria-hidden
          className="flex size-10 shrink-0 items-center justify-center rounded-control bg-recessed text-secondary"
        >
          <Radio className="size-5" />
        </span>
      }
    />
  </Frame>
);

/** Under the song: what is so at the left, what can be done about it at the right. */
const Row = ({ role, children, actions }: { role?: 'alert'; children: ReactNode; actions: ReactNode }) => (
  <div role={role} className="flex flex-wrap items-center gap-x-3 gap-y-2 border-t border-line px-4 py-2.5">
    <p className="min-w-56 flex-1 text-sm">{children}</p>
    <div className="flex flex-wrap gap-2">{actions}</div>
  </div>
);

type Delivery = [tone: 'ok' | 'aviso' | 'neutro', pill: string, phrase: string];

/**
 * What the pill and the song's line say about members seeing it. The first case that holds wins,
 * so the order matters: a hidden song on a computer without a branch is told as hidden, and the
 * missing branch appears only once it's shown again. «Los socios lo ven» is the last resort,
 * reached when nothing above stands in the way; a new obstacle needs its line before that.
 */
function deliveryOf(props: NowPlayingCardViewProps): Delivery {
  const { status, haySucursal, enVistaPrevia, problema, puedeAtender } = props;
  if (status.config.hidden) return ['aviso', 'Oculto a los socios', 'no sale en la app'];
  if (enVistaPrevia) return ['neutro', 'No se está mostrando', 'en «Ver como» no se le avisa a Nubo'];
  if (!haySucursal) return ['aviso', 'Falta la sucursal', 'elige en Configurar la sucursal de esta computadora'];
  if (problema === 'sin-ruta') return ['neutro', 'Nubo todavía no lo recibe', 'se vuelve a intentar en unos minutos'];
  if (problema === 'no-encendida') return ['neutro', 'Rockola apagada', 'se vuelve a intentar en unos minutos'];
  // After the two problems above, so that somebody who can't attend the queue still reads that the
  // jukebox is off.
  if (!puedeAtender) return ['neutro', 'No se está mostrando', 'lo muestra quien puede atender la Cola'];
  return problema === 'sin-entregar'
    ? ['aviso', 'Los socios no lo ven', 'no se pudo avisar a Nubo; se vuelve a intentar solo']
    : ['ok', 'Los socios lo ven', 'sale en la app de quien hizo check-in hoy'];
}

/**
 * `||` and not `??`, so that an empty label falls back as well, not only a missing status.
 */
export const sourceName = (status: Pick<NowPlayingStatus, 'sourceLabel'> | null): string =>
  status?.sourceLabel || 'el reproductor';

/**
 * Draws one state, the first that fits: switched off, no reading, no source, a song, a check under
 * way, silence. A song marked by hand skips the cases of no reading and no source, since it needs
 * neither, but not the one of being switched off.
 */
export function NowPlayingCardView(props: NowPlayingCardViewProps) {
  const { status, aMano, puedeConfigurar, comprobando, onConfigurar, onCancelarComprobacion } = props;
  const { config, reader, track, sourceLabel } = status;
  // Without the permission or the callback this is a falsy value, which React draws as nothing, so
  // it can be handed on as an action unchecked.
  const configure = puedeConfigurar && onConfigurar && <ConfigureButton onConfigurar={onConfigurar} />;

  // Who can't configure sees no card at all here, since a notice without its button would be of no
  // use to them.
  if (!config.enabled)
    return (
      configure && (
        <NowPlayingNotice
          titulo="Apagado en esta computadora"
          detalle="Enciéndelo para que los socios vean en su app qué canción está sonando."
          accion={configure}
        />
      )
    );
  if (reader === 'unavailable' && !aMano)
    return (
      <NowPlayingNotice
        titulo="No disponible en esta computadora"
        detalle="No se pudo leer qué reproduce Windows. No se le enseña nada a los socios."
        estado={<StatusPill tono="aviso">Sin lectura</StatusPill>}
        accion={configure}
      />
    );
  if (!config.sourceAppId && !aMano)
    return (
      <NowPlayingNotice
        titulo="Falta elegir de dónde se toma la música"
        detalle="Mientras no se elija un reproductor, no se le enseña nada a los socios."
        estado={<StatusPill tono="aviso">Sin fuente</StatusPill>}
        accion={configure}
      />
    );
  // Comes before the check, so a song to show replaces «Comprobando…»: that notice is seen only
  // while there's no track.
  if (track) return <SongCard {...props} track={track} configure={configure} />;
  if (comprobando)
    return (
      <NowPlayingNotice
        titulo={`Comprobando «${comprobando.title}»…`}
        detalle="Desk tarda unos segundos en reconocer la canción. Si coincide, se le avisa a quien la pidió; si no la reconoce, se acepta tu marca."
        estado={<StatusPill tono="neutro">Comprobando</StatusPill>}
        accion={onCancelarComprobacion && <SmallButton onClick={onCancelarComprobacion}>Cancelar</SmallButton>}
      />
    );
  // No track and no check. While the reader is starting the pill says so, because silence isn't
  // known yet.
  return (
    <NowPlayingNotice
      titulo="No está sonando nada"
      detalle={sourceLabel}
      estado={<StatusPill tono="neutro">{reader === 'starting' ? 'Leyendo…' : 'Sin música'}</StatusPill>}
      accion={configure}
    />
  );
}

/**
 * Draws the song and up to three rows below it: the dispute, the request and the question. They
 * don't exclude each other, so more than one can show at once. The question needs a likely match
 * with a song, a user who can attend, and a song that isn't hidden.
 */
function SongCard({
  track,
  configure,
  ...props
}: NowPlayingCardViewProps & { track: NowPlayingTrack; configure: ReactNode }) {
  const { status, aMano, match, puedeAtender, ocupado, pedido, noCoincide } = props;
  const { onOcultar, onTerminarLoMarcado } = props;
  const { hidden } = status.config;
  const [tone, pill, phrase] = deliveryOf(props);
  // A match may come without a song, so both the phrase and the question check for it.
  const song = match?.song;
  // Anything but a sure match gives a falsy value, which the filter of `detalle` drops like an
  // empty artist. A song by «Luna», marked by hand, seen by members and not recognised, reads
  // «Luna · marcada a mano · sale en la app de quien hizo check-in hoy».
  const recognised = match?.level === 'sure' && song && `es «${song.title}», ${SONG_PLACE_LABELS[song.where]}`;
  return (
    <Frame>
      <MainRow
        icono={<SongAvatar title={track.title} />}
        titulo={track.title}
        detalle={[track.artist, aMano && 'marcada a mano', phrase, recognised].filter(Boolean).join(' · ')}
        estado={<StatusPill tono={tone}>{pill}</StatusPill>}
        accion={
          <>
            {onTerminarLoMarcado && <SmallButton onClick={onTerminarLoMarcado}>Ya terminó</SmallButton>}
            {puedeAtender && (
              <SmallButton disabled={ocupado} onClick={() => onOcultar(!hidden)}>
                {hidden ? 'Mostrar' : 'Ocultar'}
              </SmallButton>
            )}
            {configure}
          </>
        }
      />
      {noCoincide && <DisputeRow {...props} track={track} song={noCoincide} />}
      {pedido && <RequestRow {...props} pedido={pedido} />}
      {match?.level === 'likely' && song && puedeAtender && !hidden && (
        <QuestionRow song={song} ocupado={ocupado} onResponder={props.onResponder} />
      )}
    </Frame>
  );
}

interface DisputeRowProps extends Pick<
  NowPlayingCardViewProps,
  'status' | 'ocupado' | 'onEsLaMisma' | 'onMeEquivoque'
> {
  /**
   * What the card shows as playing, against `song`, which staff marked.
   */
  track: NowPlayingTrack;
  song: { title: string; artist: string };
}

/**
 * The text says that whoever asked for the song hasn't been told yet, so `noCoincide` may be set
 * only while that is true. `ocupado` disables just «Sí, es la misma»; taking the mark back stays
 * possible meanwhile. As an alert, the row is announced by screen readers when it appears.
 */
const DisputeRow = ({ track, song, status, ocupado, onEsLaMisma, onMeEquivoque }: DisputeRowProps) => (
  <Row
    role="alert"
    actions={
      <>
        {onEsLaMisma && (
          <SmallButton disabled={ocupado} onClick={onEsLaMisma}>
            Sí, es la misma
          </SmallButton>
        )}
        {onMeEquivoque && <SmallButton onClick={onMeEquivoque}>Me equivoqué</SmallButton>}
      </>
    }
  >
    <strong className="text-warning">No coincide.</strong>
    {` Marcaste «${song.title}» de ${song.artist}, pero en ${sourceName(status)} suena «${track.title}». Todavía no se le avisó a quien la pidió.`}
  </Row>
);

/**
 * `pedido` is left out and added again to make it non-null: `SongCard` draws the row only when
 * there is one.
 */
type RequestRowProps = Omit<QueueRowProps, 'pedido' | 'comprobando'> & { pedido: QueuedRequest; ocupado: boolean };

/**
 * `ocupado` disables only «No es ésta», while `pedidoBloqueado` disables both. `SongCard` spreads
 * all its props into this row, so `actions` holds more than the two callbacks read from it.
 */
function RequestRow({ pedido, ocupado, pedidoBloqueado, motivoBloqueo, ...actions }: RequestRowProps) {
  const { onAvisarAlPedido, onNoEsElPedido } = actions;
  return (
    <Row
      actions={
        <>
          {onAvisarAlPedido && (
            <SmallButton disabled={pedidoBloqueado} reason={motivoBloqueo} onClick={onAvisarAlPedido}>
              Avisar ya
            </SmallButton>
          )}
          {onNoEsElPedido && (
            <SmallButton disabled={pedidoBloqueado || ocupado} onClick={onNoEsElPedido}>
              No es ésta
            </SmallButton>
          )}
        </>
      }
    >
      {queueRequestNote(pedido.cuantos, pedido.segundos)}
    </Row>
  );
}

interface QuestionRowProps extends Pick<NowPlayingCardViewProps, 'ocupado' | 'onResponder'> {
  /**
   * `SongCard` has checked that the match has a song before it draws the row.
   */
  song: NonNullable<NowPlayingMatch['song']>;
}

/**
 * Its «No es ésta» answers the server's guess about the song through `onResponder`. The button
 * with the same text in `RequestRow` is about the request in the queue and calls `onNoEsElPedido`,
 * so don't merge them.
 */
const QuestionRow = ({ song, ocupado, onResponder }: QuestionRowProps) => (
  <Row
    actions={
      <>
        <SmallButton disabled={ocupado} onClick={() => onResponder('same')}>
          Sí, es ésta
        </SmallButton>
        <SmallButton disabled={ocupado} onClick={() => onResponder('different')}>
          No es ésta
        </SmallButton>
      </>
    }
  >
    <strong>¿Es ésta?</strong>
    {` «${song.title}» de ${song.artist}, ${SONG_PLACE_LABELS[song.where]}. `}
    <span className="text-secondary">Lo que contestes se recuerda.</span>
  </Row>
);
