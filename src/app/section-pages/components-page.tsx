/** The buttons and badges of the kit, for whoever types its address. */
import { LoaderCircle } from 'lucide-react';
import type { ReactNode } from 'react';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { Button, type ButtonProps } from '@/common/ui/controls/button';
import { BUTTON_VARIANTS } from '@/common/ui/controls/button-variants';
import { Badge, BADGE_COLORS } from '@/common/ui/display/badge';
import { Separator } from '@/common/ui/display/separator';

/**
 * The title serves twice, as the visible heading and as the accessible name of the region.
 * "Default" and "Outline" each occur under both Botones and Badges, so a title alone doesn't
 * identify a group.
 */
const Group = ({ title, children }: { title: string; children: ReactNode }) => (
  <section aria-label={title} className="flex flex-col gap-2">
    <h3 className="font-medium text-secondary">{title}</h3>
    {children}
  </section>
);

/**
 * Draws one button for each entry of BUTTON_VARIANTS, all in the same look. `variant` comes after
 * the spread, so the row's own variant wins over one passed in `look`; the same holds for the
 * label. The variant name is also the React key, so the list must hold no duplicates.
 */
const Buttons = (look: ButtonProps) => (
  <div className="flex flex-wrap gap-2">
    {BUTTON_VARIANTS.map((variant) => (
      <Button key={variant} {...look} variant={variant}>
        {variant}
      </Button>
    ))}
  </div>
);

/**
 * Colors double as keys and labels here, and a missing `outline` reaches the badge as undefined.
 */
const Badges = ({ outline }: { outline?: boolean }) => (
  <div className="flex flex-wrap gap-2">
    {BADGE_COLORS.map((color) => (
      <Badge key={color} color={color} outline={outline}>
        {color}
      </Badge>
    ))}
  </div>
);

export const Components = () => (
  <Page className="gap-4">
    <PageHeader title="Componentes" />
    <h2 className="text-xl font-semibold">Botones</h2>
    <Group title="Default">
      <Buttons />
      <Buttons size="small" icon={<LoaderCircle aria-hidden className="animate-spin" />} />
      <Buttons rounded />
    </Group>
    <Group title="Outline">
      <Buttons outline />
    </Group>
    <Group title="Text">
      <Buttons text />
    </Group>
    <Separator />
    <h2 className="text-xl font-semibold">Badges</h2>
    <Group title="Default">
      <Badges />
    </Group>
    <Group title="Outline">
      <Badges outline />
    </Group>
  </Page>
);
