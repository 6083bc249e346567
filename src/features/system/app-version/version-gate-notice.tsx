/** What the server's minimum version means for the user: a notice, a warning that stays, or the whole window blocked. */
import { CircleAlert, Download, RotateCw, TriangleAlert, X } from 'lucide-react';
import { useEffect, useId, useRef, type ReactNode } from 'react';
import { downloadPage } from '@/common/download-page';
import { ExternalLink } from '@/common/links/outside-links';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { buttonVariants } from '@/common/ui/controls/button-variants';
import { IconButton } from '@/common/ui/controls/icon-button';
import { ErrorLine } from '@/common/ui/fields/error-line';
import type { VeredictoDeVersion } from '@main/bridge/types/db.types';
import { InstallSteps } from './install-steps';

/** A downloaded update that can be installed from here. */
interface InstallOffer {
  /**
   * The version that is already downloaded; nothing here compares it with minVersion.
   */
  version: string;
  instalando: boolean;
  /**
   * Takes nothing and returns nothing: progress comes back through instalando and a failure
   * through fallo, so the owner of the offer must keep both up to date.
   */
  instalar: () => void;
  /** Why the last attempt came to nothing. */
  fallo: string | null;
}

interface VersionGateNoticeProps {
  veredicto: VeredictoDeVersion | null;
  esWeb: boolean;
  /**
   * Heeded only while puedeEscribir holds and bloqueoTotal does not; otherwise the notice stays
   * whatever this says.
   */
  cerrado: boolean;
  /**
   * The component keeps no state of its own, so the strip goes away only when the parent answers
   * by passing cerrado as true.
   */
  onCerrar: () => void;
  /**
   * Null or left out means that nothing is ready to install; on the web it is ignored.
   */
  actualizacion?: InstallOffer | null;
  /** Percent. */
  descargando?: number | null;
}

/**
 * Picks one of three forms, the most severe first: the blocking dialog, a strip that can't be
 * closed while writing is forbidden, and a strip with an X while it is still allowed. Without an
 * aviso nothing shows, whatever the other fields say.
 */
export function VersionGateNotice(props: VersionGateNoticeProps) {
  const { veredicto, esWeb, cerrado, onCerrar, actualizacion = null, descargando = null } = props;
  if (!veredicto?.aviso) return null;
  const { aviso, bloqueoTotal, minVersion, puedeEscribir } = veredicto;
  // On the web the way is a reload. On the desk the download pieces give way once an update is
  // downloaded: this is then false, the block offers InstallHere instead, and the strip shows its
  // text alone.
  const wayToUpdate = esWeb ? <ReloadButton /> : !actualizacion && <DownloadPieces porcentaje={descargando} />;

  // Decided before cerrado is looked at, so a notice closed earlier can't hide the block.
  if (bloqueoTotal)
    return (
      <TotalBlock aviso={aviso}>
        {!esWeb && actualizacion && <InstallHere offer={actualizacion} />}
        {!esWeb && !actualizacion && <p>Instala la versión {minVersion} o posterior y vuelve a abrir la aplicación.</p>}
        {wayToUpdate && <div className="flex flex-wrap items-center gap-3">{wayToUpdate}</div>}
      </TotalBlock>
    );
  if (puedeEscribir && cerrado) return null;
  const Icon = puedeEscribir ? TriangleAlert : CircleAlert;
  return (
    <div
      role={puedeEscribir ? 'status' : 'alert'}
      className={mergeClassNames(
        'relative z-10 flex shrink-0 items-center justify-center gap-3 border-b border-line bg-bar bg-linear-to-r px-4 pt-[calc(var(--titlebar)+8px)] pb-2 text-sm',
        puedeEscribir ? 'from-warning-soft to-warning-soft' : 'from-danger-soft to-danger-soft',
      )}
    >
      <Icon
        aria-hidden
        className={mergeClassNames('size-4 shrink-0', puedeEscribir ? 'text-warning' : 'text-danger')}
      />
      <p className="max-w-5xl">{aviso}</p>
      {wayToUpdate}
      {puedeEscribir && <IconButton label="Cerrar aviso" icon={<X aria-hidden />} onClick={onCerrar} />}
    </div>
  );
}

const ReloadButton = () => (
  <Button variant="neutral" size="small" icon={<RotateCw aria-hidden />} onClick={() => location.reload()}>
    Recargar para actualizar
  </Button>
);

/**
 * The percentage is compared with null, not tested for truth, so a download at 0 % still shows.
 */
function DownloadPieces({ porcentaje }: { porcentaje: number | null }) {
  // Without a page to offer there is no link, and at most the percentage is left.
  const manual = downloadPage();
  return (
    <>
      {porcentaje !== null && <span className="tabular-nums">Se está descargando sola ({porcentaje} %).</span>}
      {manual && (
        <ExternalLink
          href={manual.url}
          target="_blank"
          rel="noreferrer"
          detail="Descargar la versión nueva"
          className={buttonVariants({ variant: 'neutral', size: 'small', hasIcon: true })}
        >
          <Download aria-hidden />
          Descargar desde {manual.site}
        </ExternalLink>
      )}
    </>
  );
}

/**
 * One button starts the installation and shows its progress; a failed attempt leaves its reason
 * below, and pressing again is the retry.
 */
const InstallHere = ({ offer: { version, instalando, instalar, fallo } }: { offer: InstallOffer }) => (
  <>
    <p>La versión {version} ya está descargada. Al instalarla, Nubo Desk se cierra:</p>
    <InstallSteps />
    <div>
      <Button isLoading={instalando} onClick={instalar}>
        {instalando ? 'Cerrando Nubo Desk…' : `Instalar la versión ${version}`}
      </Button>
      <ErrorLine className="mt-2">{fallo}</ErrorLine>
    </div>
  </>
);

/** The browser itself keeps pointer and keyboard from everything behind, also from dialogs that were already open. */
function TotalBlock({ aviso, children }: { aviso: string; children: ReactNode }) {
  const dialog = useRef<HTMLDialogElement>(null);
  const titleId = useId();
  const textId = useId();
  // An effect, because showModal needs the element in the document. The empty list keeps one
  // opening for the whole life of the block, even when its text changes.
  useEffect(() => {
    const element = dialog.current!;
    // Older browsers close it with Esc all the same.
    const stay = () => element.isConnected && element.showModal();
    stay();
    // A close from whatever source opens it again. The isConnected test in stay matters because
    // showModal throws on an element that has left the document.
    element.addEventListener('close', stay);
    return () => element.removeEventListener('close', stay);
  }, []);

  return (
    <dialog
      ref={dialog}
      role="alertdialog"
      aria-labelledby={titleId}
      aria-describedby={textId}
      className="glass-dialog m-auto w-full max-w-lg p-6 text-main outline-none backdrop:bg-(--backdrop) backdrop:backdrop-blur-sm"
      closedby="none"
    >
      <div className="flex flex-col gap-3">
        <CircleAlert aria-hidden className="size-6 text-danger" />
        <h1 id={titleId} className="font-display text-xl font-semibold">
          Esta versión ya no puede usarse
        </h1>
        <p id={textId}>{aviso}</p>
        {children}
      </div>
    </dialog>
  );
}
