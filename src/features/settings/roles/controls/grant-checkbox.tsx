/** One screen or action of a checklist, with the notes that explain its state. */
import { memo, useId } from 'react';
import { mergeClassNames } from '@/common/ui/class-names';
import { Checkbox, type CheckedState } from '@/common/ui/fields/checkbox';
import { editGrants } from '../model/editor-store';
import { toggleNode } from '../model/grant-operations';
import { Highlight } from './highlight';

interface GrantCheckboxProps {
  k: string;
  label: string;
  checked: CheckedState;
  disabled: boolean;
  isMatch?: boolean;
  /** One to a line. A text instead of a list, so that a tick draws again only the rows that it changes. */
  notes?: string;
}

export const joinNotes = (...notes: (string | false | null)[]): string => notes.filter(Boolean).join('\n');

export const GrantCheckbox = memo(function GrantCheckbox({
  k,
  label,
  checked,
  disabled,
  isMatch,
  notes,
}: GrantCheckboxProps) {
  const id = useId();
  return (
    <li className="flex items-start gap-2 py-1">
      <Checkbox
        id={id}
        checked={checked}
        disabled={disabled}
        aria-labelledby={`${id}-label`}
        aria-describedby={notes ? `${id}-notes` : undefined}
        className="mt-0.5"
        onCheckedChange={(on) => editGrants((grants) => toggleNode(grants, k, on))}
      />
      <div className="min-w-0 flex-1">
        <label id={`${id}-label`} htmlFor={id} className={mergeClassNames('block', !checked && 'text-secondary')}>
          <Highlight when={isMatch}>{label}</Highlight>
        </label>
        {notes && (
          <p id={`${id}-notes`} className="text-xs whitespace-pre-line text-secondary">
            {notes}
          </p>
        )}
      </div>
    </li>
  );
});
