import { useSignal } from '@preact/signals';
import { type ComponentChildren, h } from 'preact';
import { useEffect } from 'preact/hooks';

interface MarkupViewProps {
  html: string;
  /** Told the address of a link in the text. Without it links are only text. */
  onLinkTap?: (address: string) => void;
  class?: string;
}

// The schemes of web addresses and of the app's own links; what has none is a page's name.
const safeAddress = /^(?:(?:https?|mailto|tel|ombrel):|[^a-z]|[a-z+.-]+(?:[^a-z+.\-:]|$))/i;

// What could pass for a part of the app: its controls, its classes, styles beyond the text itself.
const forbidden = {
  FORBID_TAGS: ['style', 'form', 'input', 'button', 'select', 'textarea', 'dialog'],
  FORBID_ATTR: ['class', 'id', 'name'],
};

/** HTML that comes from outside: cleaned of all that could act, and kept within its box. */
export function MarkupView({ html, onLinkTap, class: className = '' }: MarkupViewProps) {
  const clean = useSignal<DocumentFragment | null>(null);

  useEffect(() => {
    let wanted = true;
    import('dompurify').then(({ default: purifier }) => {
      if (!wanted) return;
      clean.value = purifier.sanitize(html, {
        ...forbidden,
        ALLOWED_URI_REGEXP: safeAddress,
        RETURN_DOM_FRAGMENT: true,
      });
    });
    return () => {
      wanted = false;
    };
  }, [html]);

  function draw(node: Node): ComponentChildren {
    if (node instanceof Text) return node.data;
    if (!(node instanceof Element)) return null;
    const attributes = Object.fromEntries(Array.from(node.attributes, ({ name, value }) => [name, value]));
    const children = Array.from(node.childNodes, draw);
    const address = attributes.href;
    if (node.localName !== 'a' || address === undefined) return h(node.localName, attributes, ...children);
    if (!onLinkTap) return h('span', {}, ...children);
    return (
      <button type="button" class="pressable text-link" onClick={() => onLinkTap(address)}>
        {children}
      </button>
    );
  }

  return <div class={`contain-content ${className}`}>{clean.value && Array.from(clean.value.childNodes, draw)}</div>;
}
