/** Starts a new role from a base role. Its grants are taken whole; the server judges them when the role is saved. */
import { useState } from 'react';
import type { AccessGrants } from '@/common/access/effective-access';
import { Button } from '@/common/ui/controls/button';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { editGrants } from '../model/editor-store';
import type { RoleRecord } from '../use-roles';

/** Null is the blank one. */
type Template = RoleRecord | null;

const applyTemplate = (template: Template) => editGrants(() => template?.reading.grants ?? {});

export function RoleTemplatePicker({ roles, current }: { roles: readonly RoleRecord[]; current: AccessGrants }) {
  // Apart from `isAsking`, so that the question keeps its words while it fades out.
  const [asked, setAsked] = useState<Template>(null);
  const [isAsking, setIsAsking] = useState(false);
  const templates = roles.filter(({ kind, isActive, reading }) => kind === 'base' && isActive && !reading.unreadable);
  if (templates.length === 0) return null;

  function choose(template: Template) {
    if (Object.keys(current).length === 0) return applyTemplate(template);
    setAsked(template);
    setIsAsking(true);
  }

  return (
    <div role="group" aria-label="Partir de una plantilla" className="flex flex-wrap items-center gap-2 pb-4">
      <span className="text-sm text-secondary">Partir de:</span>
      {[null, ...templates].map((template) => (
        <Button key={template?.id ?? ''} variant="neutral" size="small" onClick={() => choose(template)}>
          {template?.name ?? 'En blanco'}
        </Button>
      ))}
      <ConfirmDialog
        open={isAsking}
        onOpenChange={setIsAsking}
        title={`¿Empezar ${asked ? `desde «${asked.name}»` : 'en blanco'}?`}
        description={`Lo que llevas elegido se reemplaza ${asked ? `por lo que da «${asked.name}»` : 'por nada'}. Puedes deshacerlo, y nada se guarda hasta que pulses Guardar.`}
        actionLabel="Reemplazar"
        onConfirm={() => applyTemplate(asked)}
      />
    </div>
  );
}
