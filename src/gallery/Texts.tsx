/*
 * Shows the controls that draw or edit text, mostly with samples chosen for their edges: a line
 * that fits and one that doesn't, Arabic for right to left, 24 tags for two lines, a picture
 * address meant to fail. Only the rich text field keeps state. It edits the message signal, the
 * code element beside it shows the same signal as raw source, and the button inserts a mention
 * through the field's handle.
 */
import { signal } from '@preact/signals';
import { useRef } from 'preact/hooks';
import { LineLimitedWrap } from '#ui/lists/LineLimitedWrap';
import { MarkupView } from '#ui/markup/MarkupView';
import { BannerPicture } from '#ui/pages/BannerPicture';
import { LoopingCarousel } from '#ui/pages/LoopingCarousel';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { GameTagChip } from '#ui/press/chips';
import { showAnchoredPopup } from '#ui/tell/anchoredPopup';
import { BubbleBox } from '#ui/tell/BubbleBox';
import { ColoredNameText } from '#ui/tell/ColoredNameText';
import { MarqueeText } from '#ui/tell/MarqueeText';
import { RichTextField, type RichTextHandle, type TextPiece } from '#ui/write/RichTextField';
import { Specimen } from './Specimen';

/**
 * The colour ends of each slide's gradient, added to a class that already sets its direction. They
 * are written out in full because Tailwind only generates classes that it finds whole in the
 * source.
 */
const banners = ['from-violet to-link', 'from-pink to-gold', 'from-accent to-link'];

/**
 * Holds the source form, with mentions between dollar signs, and not the text as the field shows
 * it.
 */
const message = signal('Hi $Ann$, are you there?');
const findMentions = (text: string): TextPiece[] =>
  text.split(/(\$\w+\$)/).map((part, i) => (i % 2 ? { source: part, shown: `@${part.slice(1, -1)} ` } : part));

/**
 * Mixes plain markup and a link with a script and an image whose address is meant to fail. If
 * either piece of code ran, it would set a global named acted to 1, which can be looked up in the
 * console.
 */
const foreign = `<b>Ann won 5,000 coins</b> <a href="myHome?uid=1">link</a><script>acted = 1</script><img src="/none.png" onerror="acted = 1" width="0" height="0">`;

export function Texts() {
  // Passed to the field as its handle. It is null until the field fills it, hence the optional
  // call when Bob is mentioned.
  const field = useRef<RichTextHandle>(null);
  return (
    <>
      <Specimen name="LoopingCarousel, BannerPicture (failed)" class="grid gap-3">
        <LoopingCarousel label="Events" items={banners} dots>
          {(colors, i) => (
            <div class={`mx-1 flex h-25 items-center rounded-card bg-linear-to-r px-6 font-bold text-white text-xl ${colors}`}>
              Event {i + 1}
            </div>
          )}
        </LoopingCarousel>
        <BannerPicture address="/none.png" />
      </Specimen>
      <Specimen name="MarqueeText: fits, too long, right to left" class="grid grid-cols-3 gap-4 text-sm">
        <MarqueeText>Fits</MarqueeText>
        <MarqueeText>Friday karaoke with everybody who likes to sing</MarqueeText>
        <MarqueeText>غرفة الغناء كل يوم جمعة مع كل من يحب الغناء</MarqueeText>
      </Specimen>
      <Specimen name="ColoredNameText: plain, one colour, three, rainbow">
        <ColoredNameText name="Ann" />
        <ColoredNameText name="Benjamin" colors={['#FF3C8C']} class="font-semibold" />
        <ColoredNameText name="Charlotte" colors={['#9770FF', '#4D88FF', '#19E59D']} class="font-semibold" />
        <ColoredNameText name="Dominique" colors={['red', 'green', 'blue', 'gold']} animated class="font-semibold" />
      </Specimen>
      <Specimen name="LineLimitedWrap: two lines, with a mark">
        <LineLimitedWrap lines={2} more={<GameTagChip>…</GameTagChip>}>
          {Array.from({ length: 24 }, (_, i) => (
            <GameTagChip key={i}>Tag number {i + 1}</GameTagChip>
          ))}
        </LineLimitedWrap>
      </Specimen>
      <Specimen name="BubbleBox, showAnchoredPopup">
        <BubbleBox>Points down</BubbleBox>
        <BubbleBox arrow="top" arrowAt={20} class="bg-deep text-white">
          Points up
        </BubbleBox>
        <CapsuleButton
          size="medium"
          look="quiet"
          onPress={() => void showAnchoredPopup(document.activeElement!, 'Say hello to everybody here')}
        >
          Hint
        </CapsuleButton>
      </Specimen>
      <Specimen name="RichTextField: mentions behave as one letter" class="grid gap-2">
        <RichTextField value={message} parse={findMentions} label="Message" hint="Say something nice" handle={field} />
        <div class="flex items-center justify-between gap-2">
          <code class="text-ink-quiet text-xs">{message}</code>
          <CapsuleButton size="small" look="dark" onPress={() => field.current?.insert('$Bob$')}>
            Mention Bob
          </CapsuleButton>
        </div>
      </Specimen>
      <Specimen name="MarkupView: HTML from outside" class="text-sm">
        <MarkupView html={foreign} onLinkTap={() => {}} />
      </Specimen>
    </>
  );
}
