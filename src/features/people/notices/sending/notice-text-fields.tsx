/** The title and the message of a notice. They never cut the text: the counter shows when it is too long. */
import type { ComponentProps } from 'react';
import { ANNOUNCEMENT_BODY_MAX, ANNOUNCEMENT_TITLE_MAX } from '@/common/rules/notices/announcement-guard';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { Textarea } from '@/common/ui/fields/textarea';
import { CharacterCounter } from './character-counter';
import type { NoticeText } from './use-notice-sender';

interface NoticeTextFieldsProps {
  text: NoticeText;
  /** What is counted, where that is the text with its placeholders filled. */
  measured?: NoticeText;
  onChange: (changes: Partial<NoticeText>) => void;
  titleProps: ComponentProps<typeof Input>;
  bodyProps: ComponentProps<typeof Textarea>;
}

export function NoticeTextFields({ text, measured = text, onChange, titleProps, bodyProps }: NoticeTextFieldsProps) {
  return (
    <>
      <Field label="Título" mark="required" className="relative col-span-full">
        <Input {...titleProps} value={text.title} onChange={({ target }) => onChange({ title: target.value })} />
        <CharacterCounter length={measured.title.length} max={ANNOUNCEMENT_TITLE_MAX} />
      </Field>
      <Field label="Mensaje" mark="required" className="relative col-span-full">
        <Textarea {...bodyProps} value={text.body} onChange={({ target }) => onChange({ body: target.value })} />
        <CharacterCounter length={measured.body.length} max={ANNOUNCEMENT_BODY_MAX} />
      </Field>
    </>
  );
}
