import { useSignal } from '@preact/signals';
import { type ComponentChildren, h, type VNode } from 'preact';
import { useEffect } from 'preact/hooks';

/** Elements that HTML doesn't know, and how each is drawn. */
export interface Vocabulary {
  readonly attributes: readonly string[];
  /** Gets what is drawn of the known elements within. */
  readonly parts: Readonly<Record<string, (element: Element, children: VNode[]) => VNode | null>>;
}

interface MarkupViewProps {
  html: string;
  /** For texts that are put together from more than HTML */
  vocabulary?: Vocabulary;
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
export function MarkupView({ html, vocabulary, onLinkTap, class: className = '' }: MarkupViewProps) {
  const clean = useSignal<DocumentFragment | null>(null);

  useEffect(() => {
    let wanted = true;
    import('dompurify').then(({ default: purifier }) => {
      if (!wanted) return;
      clean.value = purifier.sanitize(html, {
        ...forbidden,
        ADD_TAGS: Object.keys(vocabulary?.parts ?? {}),
        ADD_ATTR: [...(vocabulary?.attributes ?? [])],
        ALLOWED_URI_REGEXP: safeAddress,
        RETURN_DOM_FRAGMENT: true,
      });
    });
    return () => {
      wanted = false;
    };
  }, [html]);

  function drawPart(element: Element): VNode | null {
    const children = Array.from(element.children, drawPart).filter((child) => child !== null);
    return vocabulary?.parts[element.localName]?.(element, children) ?? null;
  }
  function draw(node: Node): ComponentChildren {
    if (node instanceof Text) return node.data;
    if (!(node instanceof Element)) return null;
    if (vocabulary?.parts[node.localName]) return drawPart(node);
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
