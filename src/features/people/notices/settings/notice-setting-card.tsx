/*
 * Draws the frame that the notice settings share: a form with its fields, a note, a save button
 * and a guard for unsaved changes. The card holds no values; its caller passes the state in and
 * does the saving in onSave. From that state, the right to change settings and the sync status it
 * derives whether saving is possible and, if not, which reason the button gives.
 */
import type { ReactNode } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { Button } from '@/common/ui/controls/button';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { UnsavedChangesGuard } from '@/common/ui/forms/unsaved-changes-guard';

export const useMayChangeNoticeSettings = () =>
  usePermissionGuard({ access: 'settings.integrations.notices' }).hasAccess;

interface NoticeSettingCardProps {
  title: string;
  icon?: ReactNode;
  description: string;
  /** What the chosen values mean, beside the button. */
  note?: ReactNode;
  /** Whether the stored values were read: until then the fields only show defaults. */
  isRead: boolean;
  isChanged: boolean;
  isValid?: boolean;
  isSaving: boolean;
  onSave: () => void;
  children: ReactNode;
}

/**
 * Props that aren't named here land on the Card. TypeScript lets hyphenated ones, such as data
 * attributes, through undeclared.
 */
export function NoticeSettingCard({
  title,
  icon,
  description,
  note,
  isRead,
  isChanged,
  isValid = true,
  isSaving,
  onSave,
  children,
  ...attributes
}: NoticeSettingCardProps) {
  const mayChange = useMayChangeNoticeSettings();
  const { hasSynced } = useSyncStatus();
  // All values of a card are saved together: before the stored ones are known, one of them could be replaced unseen.
  const isKnown = isRead && Boolean(hasSynced);
  const canSave = isKnown && isChanged && isValid;
  // The first match wins: an unchanged card says so even if its values are also unread. With a
  // changed, known and valid card the last part gives false, so there is no obstacle.
  const obstacle = !isChanged
    ? 'No hay cambios que guardar'
    : !isKnown
      ? 'Faltan por recibir los ajustes del gimnasio'
      : !isValid && 'Corrige lo que está marcado';
  return (
    <Card aria-label={title} {...attributes}>
      <CardHeader className="flex-col">
        <CardTitle className="flex items-center gap-2 [&_svg]:size-4">
          {icon}
          {title}
        </CardTitle>
        <CardDescription>{description}</CardDescription>
      </CardHeader>
      <CardContent>
        <form
          noValidate
          onSubmit={(event) => {
            event.preventDefault();
            // Enter in a field can submit the form without the button, which isn't even drawn for
            // those who lack the right, so both conditions are checked here too.
            if (mayChange && canSave) onSave();
          }}
        >
          {children}
          <div className="flex items-center justify-between gap-4">
            <p aria-live="polite" className="text-sm text-secondary">
              {isChanged && !isKnown
                ? 'Podrás guardar cuando esta computadora haya recibido los ajustes del gimnasio.'
                : note}
            </p>
            {mayChange && (
              <Button
                type="submit"
                variant={canSave ? 'primary' : 'neutral'}
                disabledReason={obstacle}
                isLoading={isSaving}
              >
                {isSaving ? 'Guardando…' : 'Guardar'}
              </Button>
            )}
          </div>
        </form>
      </CardContent>
      <UnsavedChangesGuard guardsHistory guardsProgram when={mayChange && isChanged} />
    </Card>
  );
}
