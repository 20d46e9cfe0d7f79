import { signal } from '@preact/signals';
import { useRef } from 'preact/hooks';
import { showAnchoredPopup } from '#ui/anchoredPopup';
import { BannerPicture } from '#ui/BannerPicture';
import { BubbleBox } from '#ui/BubbleBox';
import { CapsuleButton } from '#ui/CapsuleButton';
import { ColoredNameText } from '#ui/ColoredNameText';
import { LoopingCarousel } from '#ui/LoopingCarousel';
import { MarqueeText } from '#ui/MarqueeText';
import { FlowMarkup } from '#ui/markup/FlowMarkup';
import { PageDots } from '#ui/PageDots';
import { RichTextField, type RichTextHandle, type TextPiece } from '#ui/RichTextField';
import { Specimen } from './Specimen';

const banners = ['from-violet to-link', 'from-pink to-gold', 'from-accent to-link'];

const message = signal('Hi $Ann$, are you there?');
const findMentions = (text: string): TextPiece[] =>
  text.split(/(\$\w+\$)/).map((part, i) => (i % 2 ? { source: part, shown: `@${part.slice(1, -1)} ` } : part));

const banner = `<flw_container width="343" height="64" color="#FF9770FF" all-radius="16" align="center" p-start="12" p-end="12">
  <flw_row main-size="max" main-align="start">
    <img src="content1" width="40" height="40" style="circle">
    <flw_container m-start="8"><flw_text color="#FFFFFFFF" font-size="14" font-weight="bold" line-height="21">Ann won 5,000 coins</flw_text></flw_container>
    <span>Only the banner's own elements count in here</span>
    <flw_inkwell url="wallet"><flw_container m-start="12" color="#FFFFFFFF" all-radius="12" p-start="10" p-end="10" p-top="4" p-bottom="4"><flw_text color="#FF1D2D46" font-weight="600" line-height="18">Play</flw_text></flw_container></flw_inkwell>
  </flw_row>
</flw_container><p>And <b>ordinary</b> text with a <a href="myHome?uid=1">link</a><script>acted = 1</script><img src="/none.png" onerror="acted = 1" width="0" height="0">.</p>`;
const face = URL.createObjectURL(
  new Blob(['<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1 1"><rect width="1" height="1" fill="#ff9900"/></svg>'], {
    type: 'image/svg+xml',
  }),
);

export function Texts() {
  const field = useRef<RichTextHandle>(null);
  return (
    <>
      <Specimen name="LoopingCarousel, BannerPicture (failed), PageDots" class="grid gap-3">
        <LoopingCarousel label="Events" items={banners} dots>
          {(colors, i) => (
            <div class={`mx-1 flex h-25 items-center rounded-card bg-linear-to-r px-6 font-bold text-white text-xl ${colors}`}>
              Event {i + 1}
            </div>
          )}
        </LoopingCarousel>
        <BannerPicture address="/none.png" />
        <PageDots plain count={4} current={2} />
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
      <Specimen name="FlowMarkup: a banner written by the server" class="text-sm">
        <FlowMarkup html={banner} settings={{ contents: [face], onLinkTap: () => {} }} />
      </Specimen>
    </>
  );
}
