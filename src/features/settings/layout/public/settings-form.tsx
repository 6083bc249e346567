/** Fields that Enter or their button saves, for a user with the right to; everybody else gets no button. */
import { createContext, type ReactNode, use } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import type { AccessKey } from '@/common/access/access-tree';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button, type ButtonProps } from '@/common/ui/controls/button';
import { UnsavedChangesGuard } from '@/common/ui/forms/unsaved-changes-guard';

const MaySaveContext = createContext(false);

interface SettingsFormProps {
  access: AccessKey;
  onSave: () => void;
  /** Its page asks before it is left. Not for fields that outlast the form: their owner asks. */
  isUnsaved?: boolean;
  className?: string;
  children: ReactNode;
}

export function SettingsForm({ access, onSave, isUnsaved = false, className, children }: SettingsFormProps) {
  const { hasAccess } = usePermissionGuard({ access });
  return (
    <form
      noValidate
      autoComplete="off"
      className={mergeClassNames('flex flex-col gap-3', className)}
      onSubmit={(event) => {
        event.preventDefault();
        // Enter also submits a form that has no button.
        if (hasAccess) onSave();
      }}
    >
      <MaySaveContext value={hasAccess}>{children}</MaySaveContext>
      <UnsavedSettingsGuard when={hasAccess && isUnsaved} />
    </form>
  );
}

export const UnsavedSettingsGuard = ({ when }: { when: boolean }) => (
  <UnsavedChangesGuard guardsHistory guardsProgram when={when} />
);

export const SaveButton = ({ className, ...rest }: ButtonProps) =>
  use(MaySaveContext) && <Button {...rest} type="submit" className={mergeClassNames('self-start', className)} />;

export const NOTHING_TO_SAVE = 'No hay cambios por guardar';
