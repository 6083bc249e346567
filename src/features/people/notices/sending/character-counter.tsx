import { mergeClassNames } from '@/common/ui/class-names';

/** Stands beside the label of the `Field` that holds it, which must be `relative`. */
export const CharacterCounter = ({ length, max }: { length: number; max: number }) => (
  <span
    className={mergeClassNames(
      'absolute top-0 right-0 text-xs tabular-nums',
      length > max ? 'font-semibold text-danger' : 'text-secondary',
    )}
  >
    {length}/{max}
  </span>
);
