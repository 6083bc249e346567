/** A category's icon in its colours. */
import { Folder } from 'lucide-react';
import { createElement } from 'react';
import { mergeClassNames } from '@/common/ui/class-names';
import { iconNamed } from './category-icons';
import { CATEGORY_TEXT, estiloDeCategoria } from './category-look';

interface CategoryIconProps {
  iconName?: string | null;
  color?: string | null;
  colorDark?: string | null;
  size?: number;
  className?: string;
}

/** Without a colour it takes that of the text around it. */
export const CategoryIcon = ({ iconName, color, colorDark, size = 16, className }: CategoryIconProps) =>
  createElement(iconNamed(iconName) ?? Folder, {
    role: 'img',
    'aria-label': iconName || 'Default category icon',
    size,
    style: color ? estiloDeCategoria(color, colorDark) : undefined,
    className: mergeClassNames(color && CATEGORY_TEXT, className),
  });
