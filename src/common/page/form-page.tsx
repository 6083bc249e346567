/** A page that is one form, with its save button in the heading. */
import { Save } from 'lucide-react';
import type { ReactNode } from 'react';
import type { FieldValues } from 'react-hook-form';
import { useWayBack } from '../routing/page-access';
import { Button } from '../ui/controls/button';
import { Form, type FormProps } from '../ui/forms/form';
import { Page } from './page';
import { PageHeader, type PageHeaderProps } from './page-header';

/**
 * The form and its submit handler come from the caller; the page adds the heading and the buttons.
 */
export interface FormPageProps<Values extends FieldValues, Output>
  extends Pick<FormProps<Values, Output>, 'form' | 'onSubmit'>, Pick<PageHeaderProps, 'title' | 'subtitle' | 'backTo'> {
  /** The way out of a new record, in place of `backTo`. */
  cancelTo?: string;
  /**
   * Gives way to "Guardando..." while the form is busy.
   */
  saveLabel?: string;
  /** Why nothing can be saved now. */
  disabledReason?: string | false | undefined;
  children: ReactNode;
}

/**
 * The heading is placed inside the form so that its button can submit it without a click handler
 * of its own.
 */
export function FormPage<Values extends FieldValues, Output>(props: FormPageProps<Values, Output>) {
  const { form, onSubmit, disabledReason, saveLabel = 'Guardar' } = props;
  const wayBack = useWayBack();
  // Stays undefined without a `cancelTo`. `wayBack` may also give another path or none, and
  // without a path there is no "Cancelar".
  const cancelTo = props.cancelTo && wayBack(props.cancelTo);
  // A reason both disables the form and is explained by the save button; false, undefined or an
  // empty reason leaves the form usable.
  return (
    <Form form={form} onSubmit={onSubmit} disabled={Boolean(disabledReason)} className="flex flex-1 flex-col">
      <Page>
        <PageHeader
          title={props.title}
          subtitle={props.subtitle}
          backTo={props.backTo}
          actions={cancelTo ? [{ label: 'Cancelar', href: cancelTo, variant: 'neutral' }] : []}
          rightContent={
            <Button type="submit" icon={<Save aria-hidden />} isLoading={form.isBusy} disabledReason={disabledReason}>
              {form.isBusy ? 'Guardando...' : saveLabel}
            </Button>
          }
        />
        {props.children}
      </Page>
    </Form>
  );
}
