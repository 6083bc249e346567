/** Shows an image or a PDF that has been loaded already; it fetches nothing itself. */
import { CircleAlert, Download, RotateCcw, ZoomIn, ZoomOut } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { errorMessageOr } from '@main/bridge/envelope';
import { Button } from '../ui/controls/button';
import { IconButton } from '../ui/controls/icon-button';
import { LoadingSpinner } from '../ui/feedback/loading-spinner';
import { Notice } from '../ui/feedback/notice';
import { Dialog, DialogContent, DialogTitle } from '../ui/overlays/dialog';
import type { Attachment, AttachmentPreview } from './attachment';

/**
 * The caller owns all of this state. The dialog only reports that it wants to close or download.
 */
interface AttachmentPreviewDialogProps {
  attachment: Attachment | null | undefined;
  isOpen: boolean;
  onClose: () => void;
  onDownload: () => void;
  previewData?: AttachmentPreview | null;
  isLoading: boolean;
  error?: string | null;
}

/**
 * Without an attachment nothing is rendered, even when isOpen is true, so the title can rely on a
 * file name. Only a change to closed is passed on; opening is up to the caller.
 */
export function AttachmentPreviewDialog({ attachment, isOpen, onClose, ...body }: AttachmentPreviewDialogProps) {
  if (!attachment) return null;
  return (
    <Dialog open={isOpen} onOpenChange={(open) => !open && onClose()}>
      <DialogContent size="extraWide" className="h-full gap-0 overflow-hidden [--dialog-padding:0px]">
        <header className="flex items-center gap-3 border-b border-line py-4 pr-14 pl-6">
          <DialogTitle className="flex-1 truncate">{attachment.fileName}</DialogTitle>
          <Button variant="neutral" size="small" icon={<Download aria-hidden />} onClick={body.onDownload}>
            Download
          </Button>
        </header>
        <PreviewBody {...body} />
      </DialogContent>
    </Dialog>
  );
}

function PreviewBody({
  isLoading,
  error,
  previewData,
  onDownload,
}: Omit<AttachmentPreviewDialogProps, 'attachment' | 'isOpen' | 'onClose'>) {
  // The order of these checks matters: loading hides an earlier error or preview, and an error
  // hides data that may still be there from before.
  if (isLoading) return <LoadingSpinner text="Loading preview..." className="flex-1" />;
  if (error)
    return (
      <Failure title="Failed to load preview" reason={error}>
        <Button onClick={onDownload}>Download File Instead</Button>
      </Failure>
    );
  if (!previewData) return <Notice title="No preview available" />;
  // Both viewers take the same props, so the type picks just the component. Anything but an image
  // goes to the PDF viewer.
  const Preview = previewData.type === 'image' ? ImagePreview : PDFPreview;
  return <Preview data={previewData.data} fileName={previewData.fileName} />;
}

const Failure = ({ title, reason, children }: { title: string; reason?: string; children?: ReactNode }) => (
  <div role="alert" className="flex flex-1">
    <Notice
      icon={<CircleAlert aria-hidden className="text-danger!" />}
      title={title}
      description={reason}
      action={children}
    />
  </div>
);

type PreviewProps = Pick<AttachmentPreview, 'data' | 'fileName'>;

const FOOTER =
  'flex h-12 shrink-0 items-center justify-center gap-2 border-t border-line bg-recessed px-6 text-sm text-secondary';
/**
 * As fractions of the frame: 0.5 is half its size and 3 is three times. Steps of 0.25 are exact in
 * binary, so repeated zooming lands exactly on the limits and on 1.
 */
const ZOOM = { least: 0.5, most: 3, step: 0.25 };

/** Zooming goes towards the middle of the image, not towards its top left corner. */
function keepCentred(image: HTMLImageElement) {
  // The image must stay a direct child of the scrolling element, because its parent is what gets
  // scrolled.
  const frame = image.parentElement!;
  // Half of the overflow is the middle: content 1200 wide in a frame of 800 scrolls to 200. The
  // observer also fires while the size transition runs, so the image stays centred throughout, not
  // just at the end.
  const observer = new ResizeObserver(() =>
    frame.scrollTo((frame.scrollWidth - frame.clientWidth) / 2, (frame.scrollHeight - frame.clientHeight) / 2),
  );
  observer.observe(image);
  // React calls this when the image is unmounted. As keepCentred is defined outside the component,
  // its identity is stable and a new render doesn't attach it again.
  return () => observer.disconnect();
}

function ImagePreview({ data, fileName }: PreviewProps) {
  const [scale, setScale] = useState(1);
  // Holds the data that failed instead of a flag, so a different image is tried afresh without any
  // reset.
  const [broken, setBroken] = useState<string>();
  if (broken === data)
    return <Failure title="Failed to load preview" reason="La imagen está dañada o su formato no se puede mostrar." />;

  // `aria-disabled`, so that the button which reaches a limit keeps the focus.
  const zoomButton = (label: string, icon: ReactNode, next: number) => {
    // The first test serves the reset button, which has nothing to do at scale 1. The others serve
    // zooming: from 3 the next step would be 3.25, from 0.5 it would be 0.25, and both are
    // refused.
    const isAtLimit = next === scale || next < ZOOM.least || next > ZOOM.most;
    return (
      <IconButton icon={icon} label={label} aria-disabled={isAtLimit} onClick={() => !isAtLimit && setScale(next)} />
    );
  };
  const size = `${scale * 100}%`;
  return (
    <>
      <div
        role="group"
        aria-label={fileName}
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- an enlarged image scrolls with the arrow keys
        tabIndex={0}
        className="flex min-h-0 flex-1 overflow-auto p-4 -outline-offset-2"
      >
        {/* Sized, not transformed: every edge of an enlarged image can be scrolled to. */}
        <img
          ref={keepCentred}
          src={data}
          alt={fileName}
          style={{ width: size, height: size }}
          className="m-auto max-w-none shrink-0 object-contain transition-[width,height] duration-150"
          onError={() => setBroken(data)}
        />
      </div>
      <footer className={FOOTER}>
        {zoomButton('Zoom Out', <ZoomOut aria-hidden />, scale - ZOOM.step)}
        <output className="w-10 text-center tabular-nums">{size}</output>
        {zoomButton('Zoom In', <ZoomIn aria-hidden />, scale + ZOOM.step)}
        <span aria-hidden className="h-4 w-px bg-line-strong" />
        {zoomButton('Reset Zoom', <RotateCcw aria-hidden />, 1)}
      </footer>
    </>
  );
}

/** Always typed as a PDF, whatever the data claim: a frame would show a web page with the interface's own origin. */
async function pdfBlobOf(dataUrl: string): Promise<Blob> {
  // The function is async, so these throws reach the caller as rejections and end up in its error
  // handler.
  if (!dataUrl.startsWith('data:')) throw new Error('Invalid data URI format');
  const start = dataUrl.indexOf('base64,');
  if (start < 0) throw new Error('No base64 data found in URI');
  // The slice begins at "base64,", so whatever type came before it is discarded:
  // data:text/html;base64,AAAA is read as data:application/pdf;base64,AAAA.
  return (await fetch(`data:application/pdf;${dataUrl.slice(start)}`)).blob();
}

export function PDFPreview({ data, fileName }: PreviewProps) {
  // The field `of` names the data a result was made from, so a result of earlier data can be
  // recognised during rendering.
  const [result, setResult] = useState<{ of: string; address?: string; error?: string }>();

  useEffect(() => {
    // Both variables belong to one run of the effect, so its cleanup stops and releases only what
    // that run started.
    let isCurrent = true;
    let address: string | undefined;
    pdfBlobOf(data).then(
      (blob) => {
        // Once the cleanup has run, nobody would revoke an address created here, and the blob
        // would stay in memory.
        if (!isCurrent) return;
        address = URL.createObjectURL(blob);
        setResult({ of: data, address });
      },
      (error: unknown) => {
        // A failure is logged even when its data are no longer shown; only the state change
        // depends on being current.
        console.error('[PDFPreview] Error converting data URI to Blob:', error);
        if (isCurrent) setResult({ of: data, error: errorMessageOr(error, 'Failed to load PDF') });
      },
    );
    return () => {
      isCurrent = false;
      // The address is still undefined if the conversion failed or hasn't finished. In the second
      // case the check of isCurrent keeps one from being created later.
      if (address) URL.revokeObjectURL(address);
    };
  }, [data]);

  // Covers the first render and the one right after the data change. The old frame is gone before
  // its address is revoked, so it never points at a released blob.
  if (result?.of !== data) return <LoadingSpinner text="Loading PDF..." className="flex-1" />;
  if (!result.address) return <Failure title="Error loading PDF" reason={result.error} />;
  return (
    <>
      <iframe src={`${result.address}#navpanes=0`} title={fileName} className="min-h-0 w-full flex-1" />
      <footer className={FOOTER}>
        <span className="truncate">Viewing: {fileName}</span>
      </footer>
    </>
  );
}
