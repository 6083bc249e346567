/** The pieces of a dialog that edits one record: title, scrolling body and a footer that always stays in sight. */
import type { ComponentProps, ReactNode } from 'react';
import { mergeClassNames } from '../class-names';
import { DialogDescription, DialogTitle } from '../overlays/dialog';

export { OptionalMark } from '../fields/label';

export const FORM_DIALOG_CLASS =
  'flex max-h-[calc(100dvh-32px)] w-[560px] max-w-[calc(100vw-32px)] flex-col gap-0 overflow-hidden p-0';
export const FORM_LABEL_CLASS = 'text-sm font-medium text-main';
export const FORM_INPUT_CLASS = 'h-10';

export const FormDialogHeader = ({ title, description }: { title: ReactNode; description?: ReactNode }) => (
  <header className="flex flex-col gap-0.5 px-6 pt-5 pr-14 pb-4">
    <DialogTitle>{title}</DialogTitle>
    {description && <DialogDescription>{description}</DialogDescription>}
  </header>
);

/** Two columns of fields; a field that needs the whole width takes `col-span-2`. */
export const FormDialogBody = ({ className, ...rest }: ComponentProps<'div'>) => (
  <div
    className={mergeClassNames(
      'grid min-h-0 flex-1 grid-cols-1 content-start gap-x-4 gap-y-1.5 overflow-y-auto px-6 pt-0.5 pb-1.5 sm:grid-cols-2',
      className,
    )}
    {...rest}
  />
);

export const FormDialogFooter = ({ hint, children }: { hint?: ReactNode; children: ReactNode }) => (
  <footer className="flex flex-wrap items-center justify-end gap-x-4 gap-y-2 border-t border-line bg-recessed px-6 py-3">
    <p aria-live="polite" className="min-w-0 flex-1 text-sm text-secondary">
      {hint}
    </p>
    <div className="flex flex-wrap justify-end gap-2">{children}</div>
  </footer>
);
