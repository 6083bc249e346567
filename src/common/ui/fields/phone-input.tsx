/** A telephone field: keeps ten digits, shows them grouped, and lets the caret move over the grouping. */
import { useLayoutEffect, useRef, type ComponentProps, type KeyboardEvent, type ReactNode } from 'react';
import { formatPhone, phoneDigits } from '@/common/text/phone';
import { useMergedRefs } from '../hooks/use-merged-refs';
import { Input } from './input';

export interface PhoneInputProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type'> {
  value?: string | null;
  /** Receives the text as shown, such as "(555) 123 4567". */
  onChange?: (phone: string) => void;
  error?: ReactNode;
}

const isGrouping = (character: string | undefined) => character === ' ' || character === '(' || character === ')';

export function PhoneInput({ value, onChange, ref, placeholder = '(000) 000 0000', ...rest }: PhoneInputProps) {
  const field = useRef<HTMLInputElement>(null);
  const refs = useMergedRefs(field, ref);
  const shown = formatPhone(value ?? '');

  // Not a frame later: by then the user may have typed on or moved the caret.
  const pending = useRef<{ text: string; caret: number } | null>(null);
  const placeCaret = () => {
    if (!pending.current || field.current?.value !== pending.current.text) return;
    field.current.setSelectionRange(pending.current.caret, pending.current.caret);
    pending.current = null;
  };
  useLayoutEffect(placeCaret);

  const report = (text: string, caret: number) => {
    pending.current = { text, caret };
    onChange?.(text);
    // A refused key renders nothing, but React puts the old text back, which moves the caret.
    queueMicrotask(placeCaret);
  };

  const type = (typed: string, position: number) => {
    const next = formatPhone(typed);
    if (next.length > shown.length) {
      let caret = position + next.length - shown.length - 1;
      while (caret < next.length && isGrouping(next[caret])) caret++;
      report(next, caret);
    } else report(next, next.length < shown.length ? Math.min(position, next.length) : position);
  };

  /** Behind a parenthesis or a space, Backspace takes the digit before it: the grouping itself can't be deleted. */
  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    rest.onKeyDown?.(event);
    const { selectionStart: caret, selectionEnd } = event.currentTarget;
    if (event.key !== 'Backspace' || !caret || caret !== selectionEnd || !isGrouping(shown[caret - 1])) return;
    event.preventDefault();
    let before = caret - 1;
    while (before > 0 && isGrouping(shown[before - 1])) before--;
    if (before === 0) return;
    const digits = phoneDigits(shown);
    const removed = phoneDigits(shown.slice(0, before)).length - 1;
    if (removed < 0) return;
    report(formatPhone(digits.slice(0, removed) + digits.slice(removed + 1)), Math.max(0, caret - 2));
  };

  return (
    <Input
      {...rest}
      ref={refs}
      type="tel"
      inputMode="numeric"
      autoComplete="off"
      placeholder={placeholder}
      value={shown}
      onChange={(event) => type(event.target.value, event.target.selectionStart ?? event.target.value.length)}
      onKeyDown={onKeyDown}
    />
  );
}
