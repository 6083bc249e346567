/** A choice of one among a few, with its options as children. */
import { Select as Base } from '@base-ui/react/select';
import { Check, ChevronsUpDown } from 'lucide-react';
import {
  Children,
  isValidElement,
  useRef,
  type ComponentProps,
  type KeyboardEvent as KeyEvent,
  type ReactNode,
  type Ref,
} from 'react';
import { flushSync } from 'react-dom';
import { mergeClassNames } from '../class-names';
import { useEnterGoesOn } from '../hooks/use-enter-goes-on';
import { useMergedRefs } from '../hooks/use-merged-refs';
import { isCharacter, isLongAsCode, isModifier, resentKeys, SCANNER_DELAY_MS } from '../key-burst';
import { POP } from '../motion';
import { MENU_ITEM } from '../overlays/dropdown-menu';
import { CONTROL, TRIGGER } from './control-style';
import { WithError } from './error-line';
import { useControlState } from './field-context';

export interface SelectFieldProps {
  id?: string;
  name?: string;
  value?: string | null;
  defaultValue?: string;
  onValueChange?: (value: string) => void;
  onBlur?: () => void;
  placeholder?: string;
  error?: ReactNode;
  disabled?: boolean;
  className?: string;
  'aria-label'?: string;
  'aria-labelledby'?: string;
  'aria-describedby'?: string;
  ref?: Ref<HTMLButtonElement>;
  children?: ReactNode;
}

export function SelectField(props: SelectFieldProps) {
  const { value, defaultValue, onValueChange, onBlur, placeholder, error, disabled, name, className, children } = props;
  const state = useControlState(props);
  const labels = labelsOf(children);
  const typed = useTypedChoice();
  const { trigger, triggerProps, noteChoice } = useEnterGoesOn();
  const refs = useMergedRefs(trigger, props.ref);
  return (
    <WithError error={error}>
      <Base.Root
        name={name}
        // An empty text is a form's way to say that nothing is chosen.
        {...(value !== undefined ? { value: value || null } : { defaultValue: defaultValue ?? null })}
        onValueChange={(next) => {
          if (next === null) return;
          // A letter typed on the closed select chooses too.
          if (document.activeElement === trigger.current) noteChoice();
          onValueChange?.(next);
        }}
        onOpenChange={(_, { reason }) => reason === 'item-press' && noteChoice()}
        disabled={disabled}
        modal={false}
      >
        <Base.Trigger
          {...state}
          {...triggerProps}
          ref={refs}
          aria-label={props['aria-label']}
          aria-labelledby={
            props['aria-labelledby'] ?? (state.id && !props['aria-label'] ? `${state.id}-label` : undefined)
          }
          onBlur={onBlur}
          onKeyDownCapture={(event) => {
            typed.releaseBefore(event);
            triggerProps.onKeyDownCapture(event);
          }}
          onKeyDown={typed.hold}
          className={mergeClassNames(CONTROL, TRIGGER, 'h-10', className)}
        >
          <Base.Value className="min-w-0 flex-1 truncate data-placeholder:text-placeholder [&>svg]:mr-2 [&>svg]:inline">
            {(chosen: string | null) => labels.get(chosen ?? '') ?? placeholder}
          </Base.Value>
          <Base.Icon>
            <ChevronsUpDown aria-hidden />
          </Base.Icon>
        </Base.Trigger>
        <Base.Portal>
          <Base.Positioner sideOffset={4} alignItemWithTrigger={false} collisionPadding={8}>
            <Base.Popup className={mergeClassNames('glass-menu min-w-(--anchor-width)', POP)}>
              <Base.List
                ref={typed.list}
                aria-labelledby={state.id}
                className="max-h-[min(20rem,var(--available-height))] overflow-y-auto p-1"
              >
                {children}
              </Base.List>
            </Base.Popup>
          </Base.Positioner>
        </Base.Portal>
      </Base.Root>
    </WithError>
  );
}

/**
 * A letter or digit chooses the option that begins with it. It waits a moment: it may be the first one of a scanned code,
 * which chooses nothing. And the options are rendered only a moment after the field got the focus.
 */
function useTypedChoice() {
  const list = useRef<HTMLDivElement>(null);
  const waiting = useRef<{ key: string; at: number }[]>([]);
  const timer = useRef(0);

  /** A blank alone opens the list. Right after a letter it belongs to the text. */
  const isText = (event: KeyEvent): boolean => isCharacter(event) && (event.key !== ' ' || waiting.current.length > 0);
  const release = (trigger: HTMLElement) => {
    clearTimeout(timer.current);
    const keys = waiting.current;
    waiting.current = [];
    const text = keys.map(({ key }) => key).join('');
    if (isLongAsCode(text) && /\d{3}/.test(text)) return;
    // At once, because the key that follows may lead to a field that this choice brings up.
    flushSync(() => {
      for (const { key } of keys) {
        const again = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
        resentKeys.add(again);
        trigger.dispatchEvent(again);
      }
    });
  };
  const hold: ComponentProps<typeof Base.Trigger>['onKeyDown'] = (event) => {
    const { currentTarget: trigger, key, nativeEvent } = event;
    if (resentKeys.has(nativeEvent) || !isText(event)) return;
    event.preventBaseUIHandler();
    if (key === ' ') event.preventDefault();
    waiting.current.push({ key, at: nativeEvent.timeStamp });
    clearTimeout(timer.current);
    timer.current = window.setTimeout(() => release(trigger), SCANNER_DELAY_MS);
  };
  /** Enter, Tab and the arrows act on what was typed before them. */
  const releaseBefore = (event: KeyEvent<HTMLElement>) => {
    if (!isText(event) && !isModifier(event) && waiting.current.length > 0) release(event.currentTarget);
  };
  return { list, hold, releaseBefore };
}

/** The closed select has not rendered its options yet, so it reads their labels from its children. */
function labelsOf(children: ReactNode, found = new Map<string, ReactNode>()) {
  Children.forEach(children, (child) => {
    if (!isValidElement<{ value?: unknown; children?: ReactNode }>(child)) return;
    if (child.type === SelectItem) found.set(String(child.props.value), child.props.children);
    else labelsOf(child.props.children, found);
  });
  return found;
}

interface SelectItemProps {
  value: string;
  disabled?: boolean;
  className?: string;
  children: ReactNode;
}

export const SelectItem = ({ className, children, ...rest }: SelectItemProps) => (
  <Base.Item {...rest} className={mergeClassNames(MENU_ITEM, className)}>
    <Base.ItemText className="flex min-w-0 flex-1 items-center gap-2">{children}</Base.ItemText>
    <Base.ItemIndicator className="flex">
      <Check aria-hidden className="text-main" />
    </Base.ItemIndicator>
  </Base.Item>
);

export const SelectGroup = ({ label, children }: { label: ReactNode; children: ReactNode }) => (
  <Base.Group>
    <Base.GroupLabel className="px-2 pt-2 pb-1 text-xs font-medium text-secondary">{label}</Base.GroupLabel>
    {children}
  </Base.Group>
);

/** The system's own choice list, for a handful of short values such as page sizes. */
export const NativeSelect = ({ className, ...rest }: ComponentProps<'select'>) => (
  <select {...rest} className={mergeClassNames(CONTROL, 'h-8 w-auto px-2 text-sm', className)} />
);
