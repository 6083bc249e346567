/** The form of one template, which takes the list's place while it is open. */
import { Check } from 'lucide-react';
import { Controller } from 'react-hook-form';
import { messageForUser } from '@/common/async/action-error';
import { ANNOUNCEMENT_BODY_MAX, ANNOUNCEMENT_TITLE_MAX } from '@/common/rules/notices/announcement-guard';
import { ANNOUNCEMENT_PLACEHOLDERS } from '@/common/rules/notices/placeholders';
import { Button } from '@/common/ui/controls/button';
import { CancelButton } from '@/common/ui/controls/cancel-button';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { changedValues } from '@/common/ui/forms/changed-values';
import { Form, FormField } from '@/common/ui/forms/form';
import { FORM_LABEL_CLASS } from '@/common/ui/forms/form-dialog';
import { useDiscardConfirmation } from '@/common/ui/forms/unsaved-changes-guard';
import { useStoredForm } from '@/common/ui/forms/use-stored-form';
import { toggleInList } from '@/common/ui/lists/filter-criteria';
import { DialogFooter } from '@/common/ui/overlays/dialog';
import { CharacterCounter } from '../sending/character-counter';
import type { TemplateInput } from '../templates/announcement-template';
import type { RoleOption } from '../templates/role-catalog';
import { useTemplateChanges } from '../templates/use-template-changes';
import { CATEGORY_ITEMS } from './category-items';
import { sampleLength, type TemplateDraft, templateFormSchema } from './template-draft';

interface TemplateEditorProps {
  /**
   * The starting values plus the two ids that decide how saving is done. TemplatesManager builds a
   * new object on each of its renders.
   */
  draft: TemplateDraft;
  /** Undefined while they load. */
  roles: readonly RoleOption[] | undefined;
  /** With the id under which the list shows the template. */
  onSaved: (templateId: string) => void;
  /**
   * Called through confirmDiscard, so unsaved changes are asked about first.
   */
  onCancel: () => void;
}

/**
 * The outer braces are literal text: the name nombre is shown as {{nombre}}, just as it has to be
 * typed.
 */
const PLACEHOLDER_LIST = ANNOUNCEMENT_PLACEHOLDERS.map((name) => `{{${name}}}`).join(', ');

/**
 * The two ids are split off here so that the form holds the editable fields alone; write and save
 * read the ids from this closure.
 */
export function TemplateEditor({ draft: { id, seedId, ...values }, roles, onSaved, onCancel }: TemplateEditorProps) {
  const form = useStoredForm(templateFormSchema, values);
  const { confirmDiscard, discardDialog } = useDiscardConfirmation({ when: form.hasChanges });
  const changes = useTemplateChanges();

  // Chooses the call from the two ids. With seedId the gym's override of a factory template is
  // saved; with id alone an existing row of the gym is updated; with neither, as for a new
  // template or a copy, a row is created. Each branch resolves to the id of the row.
  function write(input: TemplateInput) {
    // Without a row there is nothing to compare with, so the whole input counts as edited. With
    // one, the input is compared with the values this editor was given.
    const edited = id ? changedValues(input, values, 'title', 'body') : input;
    // This test has to come before the one on id: a factory template that was already edited
    // carries both ids, and would otherwise be updated as if it were the gym's own.
    if (seedId) return changes.saveSeedOverride(seedId, input, edited);
    return id ? changes.update(id, edited) : changes.create(input);
  }

  async function save(input: TemplateInput) {
    try {
      // Awaited inside the try so that a rejected write reaches the catch. onSaved, which closes
      // the editor, is then skipped and the typed text stays on screen for another attempt.
      const rowId = await write(input);
      // The first edit of a factory template has a seedId but no row yet; to the user it is still
      // an update, so either id is enough for that message.
      toast.success(seedId || id ? 'Plantilla actualizada' : 'Plantilla creada');
      // The list shows a factory template under its seed id even when a row overrides it, so the
      // row's id would not find it there.
      onSaved(seedId ?? rowId);
    } catch (error) {
      toast.error(messageForUser(error, 'No se pudo guardar la plantilla'));
    }
  }

  // The fields scroll while the footer keeps its place. Both counters measure the text with sample
  // data filled in, as the schema does: "Hola {{nombre}}" is 15 characters as typed but counts as
  // "Hola Guadalupe", 14. Undefined roles show the loading line, whereas an empty list shows no
  // chips at all. The role chips sit in a fieldset so that one flag disables them together during
  // a save.
  return (
    <Form form={form} onSubmit={save} className="flex min-h-0 flex-1 flex-col">
      <div className="min-h-0 flex-1 overflow-y-auto px-6 pt-0.5 pb-4">
        <div className="flex max-w-2xl flex-col gap-1.5">
          <FormField control={form.control} name="title" label="Título" className="relative">
            {(field) => (
              <>
                <Input {...field} autoFocus />
                <CharacterCounter length={sampleLength(field.value)} max={ANNOUNCEMENT_TITLE_MAX} />
              </>
            )}
          </FormField>
          <FormField control={form.control} name="body" label="Mensaje" className="relative">
            {(field) => (
              <>
                <Textarea {...field} rows={4} placeholder="Hola {{nombre}}, …" />
                <CharacterCounter length={sampleLength(field.value)} max={ANNOUNCEMENT_BODY_MAX} />
              </>
            )}
          </FormField>
          <p className="-mt-2 mb-2 text-xs text-secondary">
            Placeholders: {PLACEHOLDER_LIST}. Ojo: el límite se mide con los datos ya sustituidos.
          </p>
          <FormField control={form.control} name="category" label="Tema" className="w-64">
            {({ onChange, ...field }) => (
              <SelectField {...field} onValueChange={onChange} placeholder="Sin tema">
                <SelectItem value="none">Sin tema</SelectItem>
                {CATEGORY_ITEMS}
              </SelectField>
            )}
          </FormField>
          <fieldset disabled={form.isBusy}>
            <legend className={FORM_LABEL_CLASS}>Dirigido a</legend>
            <Controller
              control={form.control}
              name="targetRoleKeys"
              render={({ field: { value, onChange } }) => (
                <div className="my-1.5 flex flex-wrap gap-1.5">
                  {roles?.map(({ key, label }) => (
                    <RoleChip
                      key={key}
                      label={label}
                      isPressed={value.includes(key)}
                      onPress={() => onChange(toggleInList(value, key))}
                    />
                  )) ?? <p className="text-sm text-secondary">Cargando roles…</p>}
                </div>
              )}
            />
            <p className="text-xs text-secondary">
              Sin roles marcados, la plantilla aparece en todos los filtros. ¿Falta un rol? Créalo en Administración →
              Control de Acceso.
            </p>
          </fieldset>
        </div>
      </div>
      <DialogFooter>
        <CancelButton disabled={form.isBusy} onClick={() => confirmDiscard(onCancel)} />
        <Button type="submit" isLoading={form.isBusy}>
          {form.isBusy ? 'Guardando…' : 'Guardar'}
        </Button>
      </DialogFooter>
      {discardDialog}
    </Form>
  );
}

/**
 * Holds no state: isPressed comes from the form's list of role keys, and a press asks the parent
 * to toggle the key there. aria-pressed tells assistive technology what the colour and the check
 * mark show.
 */
const RoleChip = ({ label, isPressed, onPress }: { label: string; isPressed: boolean; onPress: () => void }) => (
  <Button
    size="small"
    rounded
    outline
    variant={isPressed ? 'primary' : 'neutral'}
    icon={isPressed ? <Check aria-hidden /> : undefined}
    aria-pressed={isPressed}
    onClick={onPress}
  >
    {label}
  </Button>
);
