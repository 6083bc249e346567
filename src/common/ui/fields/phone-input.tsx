/** A telephone field: keeps ten digits, shows them grouped, and lets the caret move over the grouping. */
import { useLayoutEffect, useRef, type ComponentProps, type KeyboardEvent, type ReactNode } from 'react';
import { formatPhone, hasPhonePrefix, phoneDigits } from '@/common/text/phone';
import { useMergedRefs } from '../hooks/use-merged-refs';
import { Input } from './input';

export interface PhoneInputProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type'> {
  value?: string | null;
  /** Receives the text as shown, such as "(555) 123 4567". */
  onChange?: (phone: string) => void;
  error?: ReactNode;
}

const isGrouping = (character: string | undefined) => character === ' ' || character === '(' || character === ')';

/**
 * Where the caret goes in the new text: behind as many digits as it had before it in the edited one, because the grouping
 * may have moved. A digit that lengthens the number takes the caret over the grouping that follows.
 */
function caretIn(next: string, typed: string, position: number, isLonger: boolean): number {
  const digits = phoneDigits(typed.slice(0, position)).length;
  let first = 0;
  while (first < next.length && phoneDigits(next.slice(0, first)).length < digits) first++;
  let last = first;
  while (last < next.length && isGrouping(next[last])) last++;
  return isLonger ? last : Math.min(Math.max(position, first), last);
}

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

  // A prefix is only recognised with the number's last digit, and by then more than the ten shown were typed.
  const written = useRef({ shown: '', text: '' });
  const type = (typed: string, position: number) => {
    const isContinued = typed.startsWith(shown);
    const before = written.current.shown === shown ? written.current.text : shown;
    const text = isContinued ? before + typed.slice(shown.length) : typed;
    const next = formatPhone(hasPhonePrefix(text) ? text : typed);
    written.current = { shown: next, text: isContinued ? text : next };
    report(next, caretIn(next, typed, position, next.length > shown.length));
  };

  /** Behind a parenthesis or a space, Backspace takes the digit before it: the grouping itself can't be deleted. */
  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    rest.onKeyDown?.(event);
    const { selectionStart: caret, selectionEnd } = event.currentTarget;
    if (event.key !== 'Backspace' || !caret || caret !== selectionEnd) return;
    let before = caret;
    while (isGrouping(shown[before - 1])) before--;
    if (before === 0) event.preventDefault();
    else event.currentTarget.setSelectionRange(before, before);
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
