/*
 * Draws one template of the list with its category, roles, origin and, for users who may edit, its
 * buttons. The row changes nothing itself: it turns the template into a draft or hands it over
 * whole, and the parent opens the editor or the confirmation dialog. A row that was just saved
 * scrolls itself into view when it appears.
 */
import { Copy, Pencil, RotateCcw, Trash2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Badge } from '@/common/ui/display/badge';
import { ANNOUNCEMENT_CATEGORY_LABELS, type AnnouncementTemplate } from '../templates/announcement-template';
import { labelOfRole, resolveRoleKeys, type RoleCatalog } from '../templates/role-catalog';
import { draftOfCopy, draftOfEdit, type TemplateDraft } from './template-draft';

interface TemplateRowActions {
  onEdit: (draft: TemplateDraft) => void;
  /** Asks to delete the template's row: a factory template then has its original text again. */
  onRemove: (template: AnnouncementTemplate) => void;
}

interface TemplateRowProps {
  template: AnnouncementTemplate;
  catalog: RoleCatalog;
  /** Absent for users who may only read. */
  actions?: TemplateRowActions;
  isJustSaved: boolean;
}

/**
 * Kept outside the component so that its identity is stable. React calls a ref callback again
 * whenever it gets a different function, so an inline one would pull the list back to this row on
 * every render. React may also call it with null when the row goes away.
 */
const scrollIntoView = (row: HTMLElement | null) => {
  row?.scrollIntoView({ block: 'center' });
};

export function TemplateRow({ template, catalog, actions, isJustSaved }: TemplateRowProps) {
  const { title, body, category, targetRoleKeys, origin } = template;
  // The labels are the same in every row, so the template's title goes into the description to
  // tell a screen reader which one the button acts on.
  const action = (label: string, icon: ReactNode, onClick: () => void) => (
    <IconButton label={label} aria-description={title} icon={icon} onClick={onClick} />
  );
  // A copy drops both ids, so saving it creates a new template, while the edit draft keeps them.
  // The origin decides the last button: "factory-edited" can be restored, "gym" can be deleted,
  // and plain "factory" gets neither.
  return (
    <li ref={isJustSaved ? scrollIntoView : undefined} className="flex items-start gap-3 px-6 py-2.5">
      <div className="min-w-0 flex-1 wrap-anywhere">
        <div className="flex flex-wrap items-center gap-1.5">
          <span className="mr-1 font-medium">{title}</span>
          {category && <Badge>{ANNOUNCEMENT_CATEGORY_LABELS[category]}</Badge>}
          {resolveRoleKeys(targetRoleKeys, catalog.aliases).map((key) => (
            <Badge key={key} outline>
              {labelOfRole(key, catalog.labelByKey)}
            </Badge>
          ))}
          {origin === 'factory' && <span className="text-xs text-secondary">De fábrica</span>}
          {origin === 'factory-edited' && <Badge color="blue">Editada</Badge>}
        </div>
        <p className="mt-0.5 text-sm text-secondary">{body}</p>
      </div>
      {actions && (
        <div className="flex w-24 shrink-0">
          {action('Duplicar y editar', <Copy aria-hidden />, () => actions.onEdit(draftOfCopy(template)))}
          {action('Editar', <Pencil aria-hidden />, () => actions.onEdit(draftOfEdit(template)))}
          {origin === 'factory-edited' &&
            action('Restaurar el texto original', <RotateCcw aria-hidden />, () => actions.onRemove(template))}
          {origin === 'gym' && action('Eliminar', <Trash2 aria-hidden />, () => actions.onRemove(template))}
        </div>
      )}
    </li>
  );
}
