/** Where the notices of `toast` appear; mounted once, around the program. */
import { Toast as Base } from '@base-ui/react/toast';
import { CircleAlert, CircleCheck, Info, LoaderCircle, TriangleAlert, X } from 'lucide-react';
import { type ReactNode, useEffect } from 'react';
import { mergeClassNames } from '../class-names';
import { buttonVariants } from '../controls/button-variants';
import { UnreadAtFirst } from '../overlays/unread-at-first';
import { forgetNotices, toastManager, TOASTS_AT_ONCE, type ToastKind } from './toast';

const ICONS: Record<ToastKind, ReactNode> = {
  plain: null,
  success: <CircleCheck aria-hidden className="text-success" />,
  info: <Info aria-hidden className="text-notice" />,
  warning: <TriangleAlert aria-hidden className="text-warning" />,
  error: <CircleAlert aria-hidden className="text-danger" />,
  loading: <LoaderCircle aria-hidden className="animate-spin text-secondary" />,
};

/**
 * Toasts stay above the bottom strip of the page, which holds the pager, the key hints or a form's buttons. They also
 * keep clear of a side panel (unless a dialog covers it), of a button in the lower right corner (`data-main-action`), of
 * the footer of a centred card or a wide dialog, of the buttons of a list's entries and of the till's products
 * (`data-main-card`), of a dialog's buttons at its right and, in a narrow window, of all buttons of a dialog.
 */
const KEEP_ACTIONS_FREE =
  'bottom-21 lg:[:root:has([data-side-panel]):not(:has(.glass-dialog:not([data-side-panel])))_&]:right-96 ' +
  '[:root:has([data-main-action])_&]:bottom-32 ' +
  'max-xl:[:root:has(.glass-dialog):not(:has(.glass-dialog[data-main-card]))_&]:top-auto ' +
  'max-xl:[:root:has(.glass-dialog):not(:has(.glass-dialog[data-main-card]))_&]:bottom-4 ' +
  'max-xl:[:root:has(.glass-dialog[data-open]):not(:has(.glass-dialog[data-main-card]))_&]:right-auto ' +
  'max-xl:[:root:has(.glass-dialog[data-open]):not(:has(.glass-dialog[data-main-card]))_&]:left-4 ' +
  '[:root:has(.glass-dialog_aside)_&]:right-auto [:root:has(.glass-dialog_aside)_&]:left-4 ' +
  '[:root:has([data-main-card])_&]:top-3 [:root:has([data-main-card])_&]:bottom-auto';

/**
 * At the till they may cover "Visita" for seconds, where staff see no reason to wait: a click on their text goes to it. A
 * notice with a button takes the mouse itself, so that it stays while it is read and a click beside the button sells nothing.
 */
const LET_CLICKS_THROUGH =
  '[:root:has([data-main-card=till]):not(:has(.glass-dialog))_&]:pointer-events-none [&_button]:pointer-events-auto';

export const Toaster = ({ children }: { children?: ReactNode }) => (
  <Base.Provider toastManager={toastManager} timeout={3000} limit={TOASTS_AT_ONCE}>
    {children}
    <Base.Portal>
      <Base.Viewport
        data-toasts
        aria-label="Avisos"
        // Moving the mouse over a notice keeps it open. One that comes up under a resting mouse leaves in its time.
        onMouseEnter={(event) => event.preventBaseUIHandler()}
        className={mergeClassNames(
          'fixed right-4 z-50 flex w-88 max-w-[calc(100vw-32px)] flex-col-reverse gap-2 transition-[bottom]',
          KEEP_ACTIONS_FREE,
          LET_CLICKS_THROUGH,
        )}
      >
        <ToastList />
      </Base.Viewport>
    </Base.Portal>
  </Base.Provider>
);

function ToastList() {
  useEffect(() => forgetNotices, []);
  const { toasts } = Base.useToastManager();
  return toasts.map((toast) => <Notice key={toast.id} toast={toast} />);
}

function Notice({ toast }: { toast: Base.Root.ToastObject }) {
  return (
    <Base.Root
      toast={toast}
      swipeDirection={['right', 'down']}
      className={mergeClassNames(
        'glass-float relative rounded-card transition-[opacity,translate] duration-150',
        'translate-x-(--toast-swipe-movement-x) data-starting-style:translate-y-3 data-starting-style:opacity-0',
        'data-ending-style:translate-x-6 data-ending-style:opacity-0 data-limited:hidden',
        toast.actionProps && 'pointer-events-auto',
      )}
    >
      {/* It moves the earlier ones up, so that their buttons take no click for now either. */}
      <UnreadAtFirst />
      <Base.Content className="flex items-start gap-3 p-3 pr-10 [&>svg]:mt-0.5 [&>svg]:size-4 [&>svg]:shrink-0">
        {ICONS[(toast.type as ToastKind | undefined) ?? 'plain']}
        <div className="min-w-0 flex-1">
          <Base.Title className="text-base font-medium" />
          <Base.Description className="mt-0.5 text-sm text-secondary" />
          {toast.actionProps && (
            <Base.Action className={buttonVariants({ variant: 'neutral', size: 'small', className: 'mt-2' })} />
          )}
        </div>
      </Base.Content>
      <Base.Close
        aria-label="Cerrar aviso"
        className="absolute top-2 right-2 flex size-7 items-center justify-center rounded-control text-secondary hover:bg-hovered hover:text-main"
      >
        <X aria-hidden className="size-3.5" />
      </Base.Close>
    </Base.Root>
  );
}
