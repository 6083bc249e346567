/** The frame of every dialog that creates or edits products: numbered sections, and beside them preview and save bar. */
import { Check, LoaderCircle, Package } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { DialogClose, DialogDescription, DialogTitle } from '@/common/ui/overlays/dialog';
import { useSeccionActiva } from '../sheet/use-active-section';

/**
 * The `id` ties three things together: the tab in the navigation, the `data-section` mark on the
 * section, and the key under which `sections` holds its content.
 */
interface SheetSection {
  id: string;
  label: string;
}

const SECCIONES_DE_LA_FICHA: readonly SheetSection[] = [
  { id: 'general', label: 'General' },
  { id: 'inventario', label: 'Inventario' },
  { id: 'precios', label: 'Precios' },
];

/** For the `DialogContent` around the form. */
export const PRODUCT_SHEET_PANEL = 'h-[min(760px,calc(100dvh-32px))] gap-0 overflow-clip [--dialog-padding:0px]';

/** For the form around the frame. */
export const PRODUCT_SHEET_FORM = 'flex min-h-0 flex-1 flex-col';

interface FichaDelProductoProps {
  title: ReactNode;
  description: ReactNode;
  /** By section id. */
  sections: Readonly<Record<string, ReactNode>>;
  /**
   * Its order is that of the tabs and of the numbers in the headings, which are counted from the
   * position. An id without an entry in `sections` shows a heading with nothing below it.
   */
  sectionList?: readonly SheetSection[];
  /** Preview and checklist; a narrow window has no room for them. */
  aside: ReactNode;
  /** `BarraDeGuardado`. */
  actions: ReactNode;
  /** Above the sections: what could not be read. */
  notice?: ReactNode;
  /** While it is being saved, nothing can be changed. */
  isBusy?: boolean;
}

/**
 * The frame renders no form of its own: it goes inside one, and `actions` brings the submit
 * button. The caller owns the contents and the saving state; the frame itself just follows which
 * section is active.
 */
export function FichaDelProducto(props: FichaDelProductoProps) {
  const { title, description, sections, sectionList = SECCIONES_DE_LA_FICHA, aside, actions, notice, isBusy } = props;
  // Sits on the element that scrolls. The header, the tabs and the save bar lie outside it and
  // stay in view.
  const container = useRef<HTMLDivElement>(null);
  // `active` marks the current tab through `aria-current`, which also drives its styling, and
  // `goTo` answers a click on a tab.
  const { active, goTo } = useSeccionActiva(
    sectionList.map(({ id }) => id),
    container,
  );
  // The fragment makes header and body direct children of the form's flex column. The `min-h-0`
  // classes let the body shrink below its content, without which the sections would stretch it
  // instead of scrolling. The disabled fieldset locks the controls of the sections but not the
  // tabs, nor the save bar, which therefore has its own `pending`. In a narrow window `aside` is
  // hidden while `actions` stays, so saving remains possible.
  return (
    <>
      <header className="flex items-center gap-3 border-b border-line py-4 pr-14 pl-6">
        <span className="flex size-9 shrink-0 items-center justify-center rounded-control bg-accent-soft text-accent-tone">
          <Package aria-hidden className="size-5" />
        </span>
        <div className="min-w-0">
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription className="text-sm">{description}</DialogDescription>
        </div>
      </header>
      <div className="flex min-h-0 flex-1 flex-col lg:flex-row">
        <div className="flex min-h-0 min-w-0 flex-1 flex-col">
          <nav aria-label="Secciones de la ficha" className="flex gap-1 border-b border-line px-5">
            {sectionList.map(({ id, label }) => (
              <button
                key={id}
                type="button"
                aria-current={id === active ? 'location' : undefined}
                onClick={() => goTo(id)}
                className="-mb-px border-b-2 border-transparent px-2 py-2 text-sm text-secondary hover:text-main aria-[current]:border-accent-tone aria-[current]:font-medium aria-[current]:text-main"
              >
                {label}
              </button>
            ))}
          </nav>
          <div ref={container} className="min-h-0 flex-1 overflow-y-auto px-6 pt-4 pb-6">
            {notice && <div className="mb-4">{notice}</div>}
            <fieldset disabled={isBusy} className="contents">
              {sectionList.map(({ id, label }, at) => (
                <section key={id} data-section={id} aria-label={label} className={mergeClassNames(at > 0 && 'mt-5')}>
                  <h3 className="mb-3 flex items-center gap-2.5 text-base font-semibold">
                    <span className="flex size-5.5 items-center justify-center rounded-full bg-accent-soft text-xs text-accent-tone tabular-nums">
                      {at + 1}
                    </span>
                    {label}
                    <span aria-hidden className="h-px flex-1 bg-line" />
                  </h3>
                  {sections[id]}
                </section>
              ))}
            </fieldset>
          </div>
        </div>
        <aside
          aria-label="Vista previa y guardado"
          className="flex shrink-0 flex-col border-t border-line bg-recessed lg:min-h-0 lg:w-80 lg:border-t-0 lg:border-l"
        >
          <div className="hidden min-h-0 flex-1 flex-col gap-5 overflow-y-auto p-5 lg:flex">{aside}</div>
          {actions}
        </aside>
      </div>
    </>
  );
}

interface BarraDeGuardadoProps {
  submitLabel: string;
  /**
   * Locks both buttons of the bar and changes the submit text. The fields are locked separately,
   * through the frame's `isBusy`, so a caller has to set both.
   */
  pending: boolean;
  /** What the form still lacks; the submit button waits for it. */
  missing: string | null;
}

/**
 * Has to be rendered within the form, since the button submits by its type. The paragraph stays
 * mounted when `missing` is null and is merely hidden while empty, so the live region is there
 * when a text arrives. Null alone enables saving; an empty text would block it without showing a
 * reason. In a wide window the reversed column puts the submit button above "Cancelar", though the
 * tab order still starts with "Cancelar".
 */
export const BarraDeGuardado = ({ submitLabel, pending, missing }: BarraDeGuardadoProps) => (
  <div className="flex flex-col gap-2 p-4 lg:border-t lg:border-line">
    <p aria-live="polite" className="text-sm text-secondary empty:hidden">
      {missing}
    </p>
    <div className="flex justify-end gap-2 lg:flex-col-reverse">
      <DialogClose disabled={pending} render={<Button variant="neutral" outline />}>
        Cancelar
      </DialogClose>
      <Button
        type="submit"
        disabled={pending || missing !== null}
        icon={pending ? <LoaderCircle aria-hidden className="animate-spin" /> : <Check aria-hidden />}
      >
        {pending ? 'Guardando...' : submitLabel}
      </Button>
    </div>
  </div>
);
