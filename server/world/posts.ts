/** Writer's nickname, topic, text, in which `{power}` is how strong they have proven to be in the game; then a place and what is to be seen there, or "song" and what they sing. */
export type PostLine = readonly [string, string, string, string?];

/** What people posted before the first start. The last one is the newest. */
// biome-ignore format: one line for each post
export const posts: readonly PostLine[] = [
  ['Putri Ayu', 'Mobile Legends', 'Akhirnya Mythic! Terima kasih tim yang sabar.', 'stage trophy sparkles fire'],
  ['Bagas', 'Free Fire', 'Tiga headshot, satu ban motor, nol penyesalan.'],
  ['Emily', 'Good news', 'My student beat me at chess today. Proudest loss ever.', 'table chess-pawn teacup-without-handle potted-plant'],
  ['Nour', 'Karaoke', 'غنيت أم كلثوم لأول مرة قدام ناس. رجلي كانت بترجف.', 'song يا ليل يا عين'],
  ['Lucas', 'Free Fire', 'Procuro squad calmo para ranqueada, de noite.'],
  ['Hana', 'Pets', 'うちの猫がキーボードで「おはよう」と打ちました（たぶん）。', 'table cat-face laptop glowing-star'],
  ['Priya', 'Food', 'Ginger chai is a personality trait.', 'table teapot cookie sun-with-face'],
  ['Reem', 'Books', 'انتهيت من رواية جديدة. من يريد أن نتكلم عنها الليلة؟', 'night open-book hot-beverage full-moon-face candle'],
  ['Mateo', 'Music', 'Aprendí tres acordes. Ya me siento famoso.', 'meadow guitar musical-notes sun-with-face'],
  ['Can Yılmaz', 'Mobile Legends', 'Takımda ego değil çay olsun.'],
  ['Linh', 'Karaoke', 'Hát xong mất giọng, nhưng vui cả tuần.', 'song Mưa trên mái nhà'],
  ['Olivia', 'Good news', 'New job on Monday! Send calming songs.'],
  ['Karim', 'Birthday', 'شكراً لكل من حضر غرفة عيد ميلادي، كنتم أجمل هدية.', 'stage birthday-cake wrapped-gift balloon party-popper'],
  ['Ploy', 'Karaoke', 'คืนนี้ร้องเพลงช้าอย่างเดียว ใครมาด้วยกันบ้าง'],
  ['Camila Souza', 'Music', 'Violão novo, vizinhos com medo.', 'morning guitar potted-plant musical-notes'],
  ['Arjun', 'Free Fire', 'Booyah with two percent battery. Heart rate still recovering.'],
  ['Amelie', 'Food', 'J’ai raté le soufflé, mais pas la soirée.', 'table cooking egg sparkles'],
  ['Wanjiru', 'Sport', 'Ten kilometres before breakfast. Now I talk slowly in the room.', 'morning person-running tulip sun-with-face'],
  ['Youssef', 'PUBG', 'محتاج قناص صبور وسواق ما بيقعش من الكوبري.'],
  ['Jiwoo', 'Music', '새벽에 어울리는 노래 추천해 주세요.'],
  ['Dewi Lestari', 'Karaoke', 'Lagu galau itu vitamin.', 'song Kopi di Beranda'],
  ['Marcus', 'Music', 'Open mic every evening. No jury, only friends.', 'stage studio-microphone musical-notes sparkles'],
  ['Valentina', 'Food', 'Tacos primero, karaoke después. Ese es el orden.', 'table taco hot-pepper party-popper'],
  ['Zara', 'Poetry', 'کچھ لوگ شعر سناتے ہیں، کچھ لوگ شعر ہوتے ہیں۔'],
  ['Andi', 'Mobile Legends', 'Hasil cek kekuatan: {power}! Siapa berani duel malam ini?', 'stage trophy crossed-swords sparkles'],
  ['Giulia', 'Food', 'La nonna ha ascoltato la mia stanza e ha chiesto una canzone.'],
  ['Noah', 'Games', 'Anyone up for co-op tonight? I bring snacks and bad jokes.', 'table video-game popcorn full-moon-face'],
  ['Ayşe', 'Good news', 'Bugün odada üç yeni arkadaş edindim.'],
  ['Faisal', 'Coffee', 'القهوة الثالثة اليوم، والسوالف ما خلصت.', 'table hot-beverage cookie crescent-moon'],
  ['Ana Beatriz', 'Birthday', 'Quem vem cantar parabéns comigo hoje?'],
  ['Jack', 'Games', 'Lost eleven rounds. Won the twelfth. Retiring as a legend.', 'stage trophy game-die sparkles'],
  ['Maria Clara', 'Karaoke', 'Scored 98 and the machine broke. Coincidence? I think not.'],
  ['Emily', 'Mobile Legends', 'My power is {power}. All those evenings with Angela paid off!', 'night crossed-swords trophy full-moon-face'],
  ['Amara', 'Music', 'Made a playlist for people who cook and dance at the same time.', 'table pot-of-food musical-notes mirror-ball'],
];

/** What they write one day or another after that. */
// biome-ignore format: one line for each post
export const laterPosts: readonly PostLine[] = [
  ['Emily', 'Food', 'Pancake number one is always for the cook.', 'table pancakes hot-beverage sun-with-face'],
  ['Rizky', 'Mobile Legends', 'Kalah tiga kali, tapi ketawanya menang.', 'night video-game low-battery crescent-moon'],
  ['Hana', 'Pets', 'ベランダに小さなお客さん。', 'morning parrot potted-plant cloud'],
  ['Noah', 'Games', 'Rainy day, board game, no regrets.', 'table game-die popcorn umbrella-with-rain-drops'],
  ['Reem', 'Coffee', 'شرفة هادئة وفنجان قهوة. ماذا تشربون الآن؟', 'night hot-beverage candle full-moon-face'],
  ['Lucas', 'Sport', 'Futebol na praia: perdi a bola, ganhei o dia.', 'sea soccer-ball palm-tree sun-with-face'],
  ['Olivia', 'Good news', 'First tomato from my own balcony. I named it Steve.', 'meadow tomato potted-plant sun-with-face'],
  ['Putri Ayu', 'Music', 'Latihan gitar sore ini. Jari sakit, hati senang.', 'meadow guitar musical-notes cloud'],
  ['Mateo', 'Music', 'Esta canción me persigue desde el lunes.', 'song La luna en tu taza'],
  ['Jiwoo', 'Food', '새벽 라면은 언제나 옳아요.', 'table steaming-bowl chopsticks crescent-moon'],
  ['Can Yılmaz', 'Good news', 'Vapurda çay, martılar da davetli.', 'nightSea sailboat hot-beverage crescent-moon'],
  ['Linh', 'Pets', 'Bé cún nhà mình vừa tốt nghiệp lớp "ngồi xuống".', 'meadow dog-face bone sun-with-face'],
  ['Amelie', 'Food', 'Le croissant du matin, version faite maison.', 'table croissant hot-beverage tulip'],
  ['Priya', 'Karaoke', 'Practised all week for this one.', 'song चाँद की नाव'],
  ['Wanjiru', 'Sport', 'New shoes, old hill.', 'morning running-shoe mountain sun-with-face'],
  ['Youssef', 'PUBG', 'كسبنا آخر جولة ونص الفريق كان بياكل.', 'table video-game pizza trophy'],
  ['Marcus', 'Music', 'Soundcheck. The lamp is on beat, the drummer is not.', 'stage long-drum mirror-ball sparkles'],
  ['Ploy', 'Food', 'มะม่วงหน้าร้อน ไม่ต้องพูดอะไรมาก', 'sea mango shaved-ice sun-with-face'],
  ['Camila Souza', 'Birthday', 'O bolo caiu, mas a festa não.', 'table birthday-cake balloon party-popper'],
  ['Jack', 'Games', 'My snail won the race. There was only one snail.', 'meadow snail trophy cloud'],
  ['Valentina', 'Good news', '¡Hoy vi nevar por primera vez!', 'snow snowman snowflake cloud'],
  ['Zara', 'Poetry', 'بارش، کھڑکی اور ایک ادھورا شعر۔', 'night scroll candle umbrella-with-rain-drops'],
  ['Faisal', 'Good news', 'ليلة في البر، والنجوم أقرب من الجوال.', 'night tent fire crescent-moon'],
  ['Giulia', 'Pets', 'Ha scelto lui la sedia migliore. Come sempre.', 'table cat-face cookie potted-plant'],
];

/** What the topics are about: name, emoji, description. */
// biome-ignore format: one line for each topic
export const topics: readonly (readonly [string, string, string])[] = [
  ['Mobile Legends', 'crossed-swords', 'Ranks, heroes and teammates who stay until the end'],
  ['Free Fire', 'fire', 'Last squad standing, and how it went'],
  ['PUBG', 'parachute', 'Landings, loot and dinners'],
  ['Games', 'video-game', 'Whatever you play tonight'],
  ['Karaoke', 'microphone', 'Sing it, or tell what you sang'],
  ['Music', 'musical-notes', 'Songs, instruments and patient neighbors'],
  ['Food', 'pot-of-food', 'What is on your table?'],
  ['Coffee', 'hot-beverage', 'One more cup, and a chat with it'],
  ['Pets', 'cat-face', 'They run the house. Show them'],
  ['Books', 'open-book', 'What keeps you awake at night'],
  ['Poetry', 'feather', 'A line or two, your own or a loved one'],
  ['Sport', 'running-shoe', 'Moved today? Tell us'],
  ['Birthday', 'birthday-cake', 'Wishes, cakes and thank-yous'],
  ['Good news', 'sun-with-face', 'Something nice happened. Small things count'],
];

/** Whom people of the world look for: writer's nickname, game, text. */
// biome-ignore format: one line for each card
export const wanted: readonly (readonly [string, string, string])[] = [
  ['Rizky', 'mobile_legends', 'Cari roamer yang sabar, push Mythic malam ini'],
  ['Yoga Pratama', 'mobile_legends', 'Tank siap, butuh marksman yang tidak AFK'],
  ['Jomar', 'mobile_legends', 'Jungler here. Need a mid who buys boots'],
  ['Putri Ayu', 'mobile_legends', 'Support main, ikut party siapa saja asal tidak toxic'],
  ['Can Yılmaz', 'mobile_legends', 'Takım arıyorum, ego yok, çay var'],
  ['Paolo', 'mobile_legends', 'Epic stack after nine, mic on please'],
  ['Minh Quân', 'mobile_legends', 'Cần một hỗ trợ đi cùng, đánh vui là chính'],
  ['Emily', 'mobile_legends', 'Learning Angela. Looking for patient friends'],
  ['Abdulaziz', 'mobile_legends', 'نحتاج لاعب أدغال لفريق ثابت كل خميس'],
  ['Nattapong', 'mobile_legends', 'หาเพื่อนเล่นดึกๆ แพ้ไม่เป็นไร'],
  ['Lucas', 'free_fire', 'Procuro squad calmo para ranqueada'],
  ['Arjun', 'free_fire', 'Need two for a squad, Hindi or English'],
  ['Bagas', 'free_fire', 'Squad kurang satu, siap heroik'],
  ['Mustafa', 'pubg', 'نبحث عن قناص هادئ للفريق'],
  ['Noah', 'pubg', 'Duo for early mornings'],
  ['Ximena', 'among_us', 'Noche de impostores, faltan tres'],
  ['Kenta', 'genshin', 'のんびり探索しませんか'],
  ['Bea Santos', 'stumble_guys', 'I fall a lot. Fall with me'],
];
