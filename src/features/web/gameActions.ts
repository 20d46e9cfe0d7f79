import { type JsonObject, toJsonString } from '@bufbuild/protobuf';
import { logInfo } from '#core/log';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { currentRoom, currentRoomId } from '#features/room';
import { openWallet } from '#features/wallet/openWallet';
import { currentLanguage } from '#l10n';
import { BaishunConfigSchema, GamePlatformApi } from '#proto/kesto/game/game_platform_pb';
import { WebGameConfigSchema } from '#proto/topic_channel/web_game_pb';
import { type Action, read } from './action';

const topUp = () => void openWallet({ currency: 'goldCoin', from: 'game_pay' });
const isLoaded: Action = (_, { chrome }) => {
  logInfo('gameJsApi', 'a game is loaded');
  chrome.isGameLoading.value = false;
  return undefined;
};

/** The room that plays on the page */
const roomAround = () => (currentRoom.peek()?.info.kind.peek() === 'webGame' ? currentRoom.peek() : undefined);

/** What games on web pages ask of the app. Makers of games have two sets of names for the same things. */
export const gameActions: Readonly<Record<string, Action>> = {
  /** The person as the game's maker may know them: by a code that opens nothing else. */
  async getGameBaseInfo() {
    const { token } = await unaryCall(GamePlatformApi.method.getGameToken, { webGameChannelId: currentRoomId.peek() });
    const info: JsonObject = { token, uid: Number(currentUserId.peek()), room_id: 0, lang: currentLanguage.peek(), extra_info: '' };
    return JSON.stringify(info);
  },
  /** The same for games that want to be told at once how to begin. */
  async getConfig() {
    const { config } = await unaryCall(GamePlatformApi.method.initBaiShunConfig, { webGameChannelId: currentRoomId.peek() });
    return config && toJsonString(BaishunConfigSchema, config);
  },
  gameRecharge: topUp,
  pay: topUp,
  closeGame: (_, page) => void page.close(),
  destroy: (_, page) => void page.close(),
  async showWebGameGuide() {
    const room = roomAround();
    if (room) await (await import('#features/room/guides/hints')).pointAtGames(room);
    return undefined;
  },
  /** The room takes on the look that was chosen in the game. */
  webGameThemeChanged(asked) {
    const { gameUrl, gameTheme } = read(WebGameConfigSchema, asked);
    const webGame = roomAround()?.info.webGame;
    const now = webGame?.peek();
    if (now) webGame!.value = { ...now, gameUrl: gameUrl || now.gameUrl, gameTheme };
    return undefined;
  },
  gameLoaded: isLoaded,
  loadComplete: isLoaded,
};
