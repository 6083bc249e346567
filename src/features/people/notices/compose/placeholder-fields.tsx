/** One field for each placeholder of the text whose value the desk can't know by itself. */
import { describePlaceholder, hasPlaceholder } from '@/common/rules/notices/placeholders';
import { Skeleton } from '@/common/ui/feedback/skeleton';
import { ErrorLine } from '@/common/ui/fields/error-line';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { MANUAL_PLACEHOLDERS, type PlaceholderInputs } from './use-placeholder-values';

/**
 * `text` must still have its placeholders unfilled, since they decide which fields appear. What
 * was typed lives in the hook's state, so a placeholder that is removed from the text and put back
 * finds its old value again.
 */
export function PlaceholderFields({ text, inputs }: { text: string; inputs: PlaceholderInputs }) {
  return (
    <>
      {hasPlaceholder(text, 'articulo') && (
        <Field label="Artículo prestado" mark="required" className="col-span-full">
          <LentItem {...inputs} />
        </Field>
      )}
      {MANUAL_PLACEHOLDERS.filter((name) => hasPlaceholder(text, name)).map((name) => (
        <Field
          key={name}
          label={<span className="block first-letter:uppercase">{describePlaceholder(name)}</span>}
          mark="required"
          className={name === 'fecha' ? 'col-span-3' : 'col-span-2'}
        >
          <Input
            placeholder={name === 'fecha' ? 'martes 12 de agosto' : '10:00 a. m.'}
            value={inputs.values[name] ?? ''}
            onChange={({ target }) => inputs.type(name, target.value)}
          />
        </Field>
      ))}
    </>
  );
}

/**
 * Called only when no loan has a name, so a list that isn't empty means loans whose items have no
 * readable name.
 */
function whyNoItem({ loans, isError }: PlaceholderInputs['activeLoans']): string {
  // The failure goes first because a failed read can also leave the list empty, which would then
  // be reported as a member without loans.
  if (isError) return 'No se pudieron leer los préstamos de este socio';
  return loans.length > 0
    ? 'No se pudo leer el nombre del artículo prestado (aún no termina de sincronizar)'
    : 'Este socio no tiene préstamos activos';
}

function LentItem({ givenItem, activeLoans, namedLoans, loan, chooseLoan }: PlaceholderInputs) {
  // An item that came with the notice is shown as fixed; the hook doesn't enable the loan query in
  // that case.
  if (givenItem)
    return (
      <p className="rounded-control bg-recessed px-3 py-2.5">
        <span className="font-medium">{givenItem}</span>{' '}
        <span className="ml-1 text-sm text-secondary">tomado de este préstamo</span>
      </p>
    );
  // While loans are being read the list is empty too, so this line must precede the error below.
  if (activeLoans.isLoading) return <Skeleton className="h-10" />;
  if (namedLoans.length === 0)
    return <ErrorLine>{`${whyNoItem(activeLoans)}, así que no se puede resolver {{articulo}}.`}</ErrorLine>;
  // A single named loan is already selected by the hook. With two or more, `loan` is undefined
  // until the user picks one, and null makes the select show its prompt.
  return (
    <SelectField value={loan?.id ?? null} onValueChange={chooseLoan} placeholder="Elige el artículo">
      {namedLoans.map(({ id, itemName }) => (
        <SelectItem key={id} value={id}>
          {itemName}
        </SelectItem>
      ))}
    </SelectField>
  );
}
