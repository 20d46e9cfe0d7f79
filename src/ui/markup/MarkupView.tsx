import { useSignal } from '@preact/signals';
import { type ComponentChild, type ComponentChildren, h } from 'preact';
import { useEffect } from 'preact/hooks';

/** Makes a control of an element; nothing leaves the element to be drawn as ordinary HTML. */
export type ElementBuilder = (element: Element) => ComponentChild | undefined;

interface MarkupViewProps {
  html: string;
  /** Elements and attributes beyond ordinary HTML that `build` understands */
  vocabulary?: { tags: readonly string[]; attributes: readonly string[] };
  build?: ElementBuilder;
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
export function MarkupView({ html, vocabulary, build, onLinkTap, class: className = '' }: MarkupViewProps) {
  const clean = useSignal<DocumentFragment | null>(null);

  useEffect(() => {
    let wanted = true;
    import('dompurify').then(({ default: purifier }) => {
      if (!wanted) return;
      clean.value = purifier.sanitize(html, {
        ...forbidden,
        ADD_TAGS: [...(vocabulary?.tags ?? [])],
        ADD_ATTR: [...(vocabulary?.attributes ?? [])],
        ALLOWED_URI_REGEXP: safeAddress,
        RETURN_DOM_FRAGMENT: true,
      });
    });
    return () => {
      wanted = false;
    };
  }, [html, vocabulary]);

  function draw(node: Node): ComponentChildren {
    if (node instanceof Text) return node.data;
    if (!(node instanceof Element)) return null;
    const built = build?.(node);
    if (built !== undefined) return built;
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
