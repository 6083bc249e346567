/** One field of a form: label, control and one line for help or error, whose room is always kept so that nothing jumps. */
import { use, useId, useMemo, useState, type ReactNode } from 'react';
import { mergeClassNames } from '../class-names';
import { ErrorLine } from './error-line';
import { type BadText, FieldContext } from './field-context';
import { type FieldMark, Label, OptionalMark, withMark } from './label';

export interface FieldProps {
  label: ReactNode;
  hint?: ReactNode;
  error?: ReactNode;
  /** Whether it may stay empty, shown beside the label. A `FormField` takes it from its schema. */
  mark?: FieldMark | undefined;
  /** The same as the mark "optional", written into the label's text. */
  optional?: boolean;
  id?: string;
  className?: string;
  children: ReactNode;
}

/** In a row of a grid the controls stand side by side, also where one of the labels takes two lines. */
const ALIGNED = '[.grid>.contents>&]:self-baseline [.grid>&]:self-baseline';
/** The baseline by which they are aligned is the label's lower edge, not its first line. */
const LABEL_EDGE = "after:block after:h-0 after:leading-0 after:content-['\\200b']";

export function Field({
  label,
  hint,
  error: givenError,
  optional,
  mark,
  id: givenId,
  className,
  children,
}: FieldProps) {
  const ownId = useId();
  const id = givenId ?? ownId;
  const [bad, noteBadText] = useState<BadText | null>(null);
  // Never "is required" for what somebody typed. Until they leave the field, it isn't wrong yet.
  const error = bad && (bad.isLeft || givenError) ? bad.message : givenError;
  const invalid = Boolean(error);
  const required = mark === 'required' && !optional;
  const state = useMemo(
    () => ({ id, invalid, required, describedBy: `${id}-note`, noteBadText }),
    [id, invalid, required],
  );
  return (
    <FieldContext value={state}>
      <div className={mergeClassNames('group/field flex min-w-0 flex-col gap-1', ALIGNED, className)}>
        <Label htmlFor={id} id={`${id}-label`} className={LABEL_EDGE}>
          <span className="block contain-layout">
            {withMark(label, optional ? undefined : mark)}
            {optional && <OptionalMark />}
          </span>
        </Label>
        {children}
        <FormMessage hint={hint} error={error} />
      </div>
    </FieldContext>
  );
}

/**
 * The line under a control, closer to it than to the next label. Only forms that lay out their fields themselves place
 * it by hand.
 */
function FormMessage({ hint, error }: Pick<FieldProps, 'hint' | 'error'>) {
  const field = use(FieldContext);
  return (
    <div id={field?.describedBy} className="-mt-0.5 mb-1 min-h-4 text-xs text-secondary">
      {error ? <ErrorLine>{error}</ErrorLine> : hint}
    </div>
  );
}
