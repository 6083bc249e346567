/*
 * Lets the user pick a template for the notice, with a role filter above the field that narrows
 * the list. It keeps no state: the draft, the entries and the role come from `useTemplateChoice`,
 * and each choice goes back there.
 */
import { Field } from '@/common/ui/fields/field';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { ANNOUNCEMENT_CATEGORY_LABELS } from '../templates/announcement-template';
import { RoleFilterSelect } from '../templates/role-filter-select';
import type { TemplateChoice } from './use-template-choice';

/**
 * A template without a category is listed by its title alone, with no separator before it.
 */
export const TemplatePicker = ({ draft, entries, choose, facets, roleKey, setRoleKey }: TemplateChoice) => (
  <div className="relative col-span-full pt-3.5">
    <RoleFilterSelect
      aria-label="Filtrar plantillas por rol"
      className="absolute top-0 right-0 z-1 h-7 w-48 text-sm"
      facets={facets}
      value={roleKey}
      onChange={setRoleKey}
    />
    <Field label="Plantilla">
      <SelectField value={draft.templateId} onValueChange={choose} placeholder="Elige una plantilla (opcional)">
        {entries.map(({ id, category, title }) => (
          <SelectItem key={id} value={id}>
            {category ? `${ANNOUNCEMENT_CATEGORY_LABELS[category]} · ${title}` : title}
          </SelectItem>
        ))}
      </SelectField>
    </Field>
  </div>
);
