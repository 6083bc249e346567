/** What the four profile tabs share: the card with its edit mode, values to read, and the summary under it. */
import { Pencil } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { FieldValues } from 'react-hook-form';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { Button } from '@/common/ui/controls/button';
import { CancelButton } from '@/common/ui/controls/cancel-button';
import { Card, CardContent, CardDescription, CardFooter, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { Form } from '@/common/ui/forms/form';
import { useDiscardConfirmation } from '@/common/ui/forms/unsaved-changes-guard';
import type { SaveHandler } from '@/common/ui/forms/use-zod-form';
import type { ProfileForm } from './use-profile-form';

interface ProfileSectionProps<Values extends FieldValues, Output> {
  title: string;
  description: string;
  /**
   * The tests find the button by a name that begins with "Editar ".
   */
  editLabel: string;
  /**
   * Gives way to "Guardando..." while a save is running.
   */
  saveLabel: string;
  profile: ProfileForm<Values, Output>;
  /**
   * Gets the output of the form's schema, so it runs after validation.
   */
  onSave: SaveHandler<Output>;
  children: ReactNode;
}

/**
 * Both modes share one `Form`, disabled while reading. A submit goes through `save` to `onSave`,
 * and `onSaved` then closes the edit mode; a refused save leaves it open with what was typed.
 * Cancelling goes through `confirmDiscard`, which is handed `close` to run.
 */
export function ProfileSection<Values extends FieldValues, Output>(props: ProfileSectionProps<Values, Output>) {
  const { form, isEditing, edit, close } = props.profile;
  // Hides the last failure once the user changes something, though `form.failure` may still hold
  // it.
  const [isFailureShown, setFailureShown] = useState(true);
  const { confirmDiscard, discardDialog } = useDiscardConfirmation({ when: form.hasChanges });
  const card = useFocusFollowingMode(isEditing);
  const save = (values: Output) => {
    // Needed because the typing after a first refusal has hidden the alert: without this a second
    // refusal would stay invisible.
    setFailureShown(true);
    return props.onSave(values);
  };
  // The footer sticks to the bottom of the view, and the scroll margin on the content keeps a
  // field that is scrolled into view from ending up beneath it.
  return (
    <Card ref={card}>
      <CardHeader className="flex-nowrap items-start">
        <div className="min-w-0 flex-1">
          <CardTitle>{props.title}</CardTitle>
          <CardDescription>{props.description}</CardDescription>
        </div>
        {!isEditing && (
          <PermissionGuard access="members.detail.edit">
            <Button variant="neutral" size="small" icon={<Pencil aria-hidden />} onClick={edit}>
              {props.editLabel}
            </Button>
          </PermissionGuard>
        )}
      </CardHeader>
      <Form form={form} onSubmit={save} onSaved={close} disabled={!isEditing} onChange={() => setFailureShown(false)}>
        <CardContent className="gap-3 **:scroll-mb-20">{props.children}</CardContent>
        {isEditing && (
          <CardFooter className="sticky bottom-0 flex-wrap justify-end gap-2 rounded-b-card bg-card">
            {isFailureShown && form.failure && (
              <Alert kind="danger" title="Error al guardar" className="w-full text-base text-main">
                {form.failure}
              </Alert>
            )}
            <CancelButton disabled={form.isBusy} onClick={() => confirmDiscard(close)} />
            <Button type="submit" isLoading={form.isBusy}>
              {form.isBusy ? 'Guardando...' : props.saveLabel}
            </Button>
          </CardFooter>
        )}
      </Form>
      {discardDialog}
    </Card>
  );
}

/** The button that changes the mode disappears with it. The focus goes to the card's first control instead. */
function useFocusFollowingMode(isEditing: boolean) {
  const card = useRef<HTMLElement>(null);
  // Starts as the current mode, so the first render moves no focus; without it, opening the page
  // would pull the focus into the card.
  const wasEditing = useRef(isEditing);
  // An effect runs after the DOM has changed, so the query finds the controls of the new mode: the
  // edit button after a save, or the first field after a click on it.
  useEffect(() => {
    if (wasEditing.current !== isEditing)
      card.current?.querySelector<HTMLElement>('button, input, [role=checkbox]')?.focus();
    wasEditing.current = isEditing;
  }, [isEditing]);
  return card;
}

export const Subheading = ({ children }: { children: ReactNode }) => (
  <h3 className="flex items-center gap-2 font-medium">{children}</h3>
);

/** Two columns of fields, or of `ShownValue`s. */
export const FIELD_GRID = 'grid gap-x-4 gap-y-1.5 sm:grid-cols-2';

interface ShownValueProps {
  label: string;
  /**
   * The default is masculine; pass another for a feminine label, as the colony does.
   */
  missing?: string;
  /** Empty text, null and false are missing. */
  children: ReactNode;
}

/**
 * The `||` makes empty text count as missing, which `??` would not. The number 0 counts as missing
 * too, so one that may be 0 has to come inside text or markup.
 */
export const ShownValue = ({ label, missing = 'No especificado', children }: ShownValueProps) => (
  <dl className="min-w-0 pb-2">
    <dt className="text-sm text-secondary">{label}</dt>
    <dd className="flex min-h-6 flex-wrap items-center gap-x-2 wrap-anywhere">
      {children || <i className="text-secondary">{missing}</i>}
    </dd>
  </dl>
);

/**
 * Lays its children out in a wrapping row, so the tiles that are passed in share the width through
 * their own flex classes.
 */
export const SummaryCard = ({ title, note, children }: { title: string; note: string; children: ReactNode }) => (
  <Card>
    <CardHeader>
      <CardTitle>{title}</CardTitle>
      <CardDescription>{note}</CardDescription>
    </CardHeader>
    <CardContent className="flex-row flex-wrap gap-2 pt-3">{children}</CardContent>
  </Card>
);
