/** Fields that Enter or their button saves, for a user with the right to; everybody else gets no button. */
import { createContext, type ReactNode, use } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import type { AccessKey } from '@/common/access/access-tree';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button, type ButtonProps } from '@/common/ui/controls/button';

const MaySaveContext = createContext(false);

interface SettingsFormProps {
  access: AccessKey;
  onSave: () => void;
  className?: string;
  children: ReactNode;
}

export function SettingsForm({ access, onSave, className, children }: SettingsFormProps) {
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
    </form>
  );
}

export const SaveButton = ({ className, ...rest }: ButtonProps) =>
  use(MaySaveContext) && <Button {...rest} type="submit" className={mergeClassNames('self-start', className)} />;

export const NOTHING_TO_SAVE = 'No hay cambios por guardar';
