/** An amount that the form keeps as it was typed, so that one that can't be read is refused and never corrected. */
import type { ComponentProps } from 'react';
import { mergeClassNames } from '@/common/ui/class-names';
import { Input } from '@/common/ui/fields/input';
import { InputAffix } from '@/common/ui/forms/sheet-form';

export const AmountInput = ({ className, ...rest }: ComponentProps<typeof Input>) => (
  <div className="relative">
    <InputAffix side="start">$</InputAffix>
    <Input
      placeholder="0.00"
      {...rest}
      inputMode="decimal"
      autoComplete="off"
      className={mergeClassNames('pl-7 text-right tabular-nums', className)}
    />
  </div>
);
