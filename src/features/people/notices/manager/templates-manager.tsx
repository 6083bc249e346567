/** The gym's templates with their filters, and the editor in their place. It fills a dialog or a card. */
import { Plus } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { countOf } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { DialogFooter } from '@/common/ui/overlays/dialog';
import type { AnnouncementTemplate } from '../templates/announcement-template';
import { resolveRoleKeys, withUsedRoles } from '../templates/role-catalog';
import { RoleFilterSelect } from '../templates/role-filter-select';
import { ANY_FILTER_VALUE, countTemplatesByRole, filterTemplates, NO_FILTERS } from '../templates/template-filters';
import { useAnnouncementRoleCatalog, useAnnouncementTemplates } from '../templates/use-announcement-templates';
import { CATEGORY_ITEMS } from './category-items';
import { RemoveTemplateDialog } from './remove-template-dialog';
import { draftOfEdit, NEW_DRAFT, type TemplateDraft } from './template-draft';
import { TemplateEditor } from './template-editor';
import { TemplateRow } from './template-row';
import { TemplatesEmptyState } from './templates-empty-state';

/**
 * Shows either the list or, while a draft is set, the editor. Filters and the last saved id live
 * here, above both views, so they survive the switch. All hooks must stay above the early return
 * for the editor, because React needs them in the same order on every render.
 */
export function TemplatesManager({ closeButton }: { closeButton?: ReactNode }) {
  const { templates, isLoading, error, refetch } = useAnnouncementTemplates();
  const catalog = useAnnouncementRoleCatalog();
  const mayEdit = usePermissionGuard({ access: 'settings.announcement_templates.edit' }).hasAccess;
  // The identity of NO_FILTERS matters: a row counts as just saved only while the state is this
  // very object, so a copy with equal values would not do.
  const [filters, setFilters] = useState(NO_FILTERS);
  const [draft, setDraft] = useState<TemplateDraft | null>(null);
  const [savedId, setSavedId] = useState<string>();
  const removal = useDialogFor<AnnouncementTemplate>();
  const { aliases, labelByKey, options } = catalog;

  const searchField = useRef<HTMLInputElement>(null);
  const isEditing = draft !== null;
  // Puts the focus in the search field on first display and again when the editor closes. It has
  // to be an effect because the field is not in the document while the editor takes its place.
  useEffect(() => {
    if (!isEditing) searchField.current?.focus();
  }, [isEditing]);

  if (draft) {
    const { id, seedId } = draft;
    // A factory template is found by its seed id, which works before it has a row; the gym's own
    // by its row. A new draft or a copy has neither, and without the null check it would match the
    // first template whose rowId is null.
    const stored = templates.find((one) => (seedId ? one.id === seedId : id !== null && one.rowId === id));
    // Rebuilt from the current list, so a reload while the editor is open brings in the stored
    // values and row id. Drafts without a stored template are used as they are.
    const edited = stored ? draftOfEdit(stored) : draft;
    // Through the aliases, or "limpieza" would be a second chip beside the gym's own "Limpieza".
    const used = [edited, ...templates].flatMap(({ targetRoleKeys }) => targetRoleKeys);
    // The draft's keys and the offered roles go through the same aliases, since a chip is pressed
    // only if its key is literally in the form's list. Roles used by any template or by the draft
    // are passed along with the catalog's options.
    return (
      <TemplateEditor
        draft={{ ...edited, targetRoleKeys: resolveRoleKeys(edited.targetRoleKeys, aliases) }}
        roles={catalog.isLoading ? undefined : withUsedRoles(options, resolveRoleKeys(used, aliases))}
        onCancel={() => setDraft(null)}
        onSaved={(templateId) => {
          setSavedId(templateId);
          // Cleared so that the saved template is listed whatever was filtered before; the mark
          // that scrolls to it also depends on this exact object.
          setFilters(NO_FILTERS);
          setDraft(null);
        }}
      />
    );
  }

  const listed = filterTemplates(templates, { ...filters, aliases });
  // Compares values, not identity: typing a letter and deleting it leaves a new object with
  // nothing filtered. A search of spaces does not count either.
  const isFiltered =
    filters.category !== ANY_FILTER_VALUE || filters.roleKey !== ANY_FILTER_VALUE || filters.search.trim() !== '';
  // Undefined for users who may only read, which makes the rows leave out their buttons. setDraft
  // can be passed as it is because each row supplies a complete draft.
  const actions = mayEdit ? { onEdit: setDraft, onRemove: removal.show } : undefined;

  function clear(cleared: typeof filters) {
    setFilters(cleared);
    // The button just pressed disappears once its filter is cleared, so the focus is moved here
    // instead of being lost with it.
    searchField.current?.focus();
  }

  // The role counts are taken from all templates, not the listed ones, so they do not shrink with
  // the search or the theme. Loading replaces just the list area and hides the footer's count, and
  // a read error leaves whatever templates there are on view below the alert.
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <div className="grid grid-cols-2 items-start gap-x-4 border-b border-line px-6 pt-0.5 pb-3">
        <Field label="Dirigido a">
          <RoleFilterSelect
            includeEmptyRoles
            facets={countTemplatesByRole(templates, labelByKey, aliases)}
            catalog={options}
            value={filters.roleKey}
            onChange={(roleKey) => setFilters({ ...filters, roleKey })}
          />
        </Field>
        <Field label="Tema">
          <SelectField value={filters.category} onValueChange={(category) => setFilters({ ...filters, category })}>
            <SelectItem value={ANY_FILTER_VALUE}>Todos los temas</SelectItem>
            {CATEGORY_ITEMS}
          </SelectField>
        </Field>
        <Input
          ref={searchField}
          type="search"
          aria-label="Buscar plantillas"
          placeholder="Buscar por título o texto del aviso"
          className="col-span-2 -mt-2"
          value={filters.search}
          onChange={({ target }) => setFilters({ ...filters, search: target.value })}
        />
        {error && (
          <Alert kind="danger" className="col-span-2 mt-3" action={<RetryButton onClick={() => refetch()} />}>
            No se pudieron leer las plantillas del gimnasio. Solo se muestran las de fábrica.
          </Alert>
        )}
      </div>
      {isLoading ? (
        <p className="m-auto p-6 text-secondary">Cargando plantillas…</p>
      ) : listed.length === 0 ? (
        <TemplatesEmptyState
          filters={filters}
          catalog={catalog}
          onClearSearch={() => clear({ ...filters, search: '' })}
        />
      ) : (
        // Without row actions nothing inside takes the focus, and the keyboard must still scroll it.
        <ul
          aria-label="Plantillas"
          tabIndex={mayEdit ? undefined : 0}
          className="min-h-0 flex-1 divide-y divide-line overflow-y-auto -outline-offset-2"
        >
          {listed.map((template) => (
            <TemplateRow
              key={template.id}
              template={template}
              catalog={catalog}
              actions={actions}
              isJustSaved={template.id === savedId && filters === NO_FILTERS}
            />
          ))}
        </ul>
      )}
      <DialogFooter hint={!isLoading && countOf(listed.length, 'plantilla', 'plantillas')}>
        {isFiltered && (
          <Button variant="neutral" text onClick={() => clear(NO_FILTERS)}>
            Limpiar
          </Button>
        )}
        {closeButton}
        {mayEdit && (
          <Button icon={<Plus aria-hidden />} onClick={() => setDraft(NEW_DRAFT)}>
            Nueva plantilla
          </Button>
        )}
      </DialogFooter>
      {removal.subject && <RemoveTemplateDialog template={removal.subject} {...removal.dialog} />}
    </div>
  );
}
