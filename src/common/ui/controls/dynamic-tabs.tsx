/** Tabs built from a list in which some may be hidden from this user; the open one is always one that is there. */
import { useState, type ComponentType, type ReactNode } from 'react';
import { formatCount } from '@/common/text/counts';
import { mergeClassNames } from '../class-names';
import { TabCount, Tabs, TabsContent, TabsList, TabsTrigger } from './tabs';

export interface DynamicTab {
  key: string;
  label: string;
  icon: ComponentType<{ className?: string }>;
  /** How many things stand behind it; nothing shows for 0. */
  count?: number | undefined;
  hidden?: boolean;
  /** Its access key, for "Editar aquí"; `useVisibleTabs` decides who sees it. */
  access?: string | undefined;
  /** Its content stays while another tab is open, with what was typed in it. */
  keepMounted?: boolean;
  content: ReactNode;
}

export interface DynamicTabsProps {
  tabs: readonly DynamicTab[];
  defaultValue?: string;
  /** With a value of the caller, moving off a tab that gets hidden is the caller's task. */
  value?: string;
  onValueChange?: (key: string) => void;
  showLabels?: boolean;
  className?: string;
  tabsListClassName?: string;
  contentClassName?: string;
}

export function DynamicTabs(props: DynamicTabsProps) {
  const { tabs, defaultValue, value, onValueChange, showLabels = true } = props;
  const visible = tabs.filter((tab) => !tab.hidden);
  const isVisible = (key: string | undefined) => visible.some((tab) => tab.key === key);
  const first = visible[0]?.key ?? '';
  const [own, setOwn] = useState(defaultValue !== undefined && isVisible(defaultValue) ? defaultValue : first);
  const current = value ?? own;
  if (first !== '' && own !== first && !isVisible(current)) setOwn(first);
  if (visible.length === 0) return null;

  return (
    <Tabs
      value={current}
      onValueChange={(key) => {
        if (value === undefined) setOwn(String(key));
        onValueChange?.(String(key));
      }}
      className={props.className}
    >
      <TabsList
        className={mergeClassNames(
          'flex h-auto flex-wrap gap-1 rounded-none border-b border-line bg-transparent p-0',
          props.tabsListClassName,
        )}
      >
        {visible.map(({ key, label, icon: Icon, count = 0, access }) => (
          <TabsTrigger
            key={key}
            value={key}
            access={access}
            // In a narrow window the label itself doesn't show.
            aria-label={count > 0 ? `${label} ${formatCount(count)}` : label}
            className={mergeClassNames(
              '-mb-px h-9 flex-none rounded-none border-b-2 border-transparent hover:bg-transparent hover:text-main',
              'data-active:border-accent-tone data-active:bg-transparent data-active:text-accent-tone data-active:shadow-none',
            )}
          >
            <Icon className="size-4" />
            {showLabels && <span className="hidden md:inline">{label}</span>}{' '}
            {count > 0 && <TabCount>{count}</TabCount>}
          </TabsTrigger>
        ))}
      </TabsList>
      {visible.map(({ key, content, keepMounted = false }) => (
        <TabsContent
          key={key}
          value={key}
          keepMounted={keepMounted}
          className={mergeClassNames('py-6', props.contentClassName)}
        >
          {content}
        </TabsContent>
      ))}
    </Tabs>
  );
}
