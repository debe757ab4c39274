/** Phrases for one occasion, and the effect that they start. If a phrase is in two groups, the first group is used. */
interface CelebrationGroup {
  /** Describes the occasion for readers of this table. The code doesn't use this name. */
  name: string;
  /**
   * Must be a key of `celebrationEffectTable`. The type is only `string`, so the compiler doesn't
   * notice a misspelled name: the phrases would still be found, but `buildCelebrationPieces` would
   * return an empty list and nothing would move. When a key is renamed in that table, rename it
   * here too. The matcher stores this name with every phrase and emoji of the group, so all of
   * them start the same effect. An occasion that needs a different effect needs its own group.
   */
  effect: string;
  /** Lower case. "{nth}" stands for an ordinal number such as "5th". */
  phrases: readonly string[];
  /**
   * Emoji that start the effect, which are separate from the emoji that the effect shows: 🎈 starts
   * `balloons`, but that effect is drawn with coloured shapes. The matcher removes skin tones and
   * the variation selector U+FE0F before it stores them, so ❄️ is kept without its selector and
   * one spelling here is enough. The joiner U+200D is not removed, so the rainbow flag stays one
   * joined sequence. If an emoji is in two groups, the first group is used, as for phrases. A
   * group without this field can only be started by its phrases.
   */
  emoji?: readonly string[];
}

/**
 * Splits at slashes and also at line ends, so a phrase must not continue on the next line and
 * can't contain a slash. For example, `hbd`, a line end and `many happy returns / feliz cumple`
 * give three phrases. The spaces around a separator, including the indentation of the next line,
 * are dropped, while spaces inside a phrase are kept. The text is trimmed first because the
 * template strings begin and end with a line break, which would otherwise add an empty phrase at
 * both ends.
 */
const listed = (phrases: string): string[] => phrases.trim().split(/\s*[/\n]\s*/);

/**
 * The order of the groups only decides between phrases that are equal after
 * `normalizeCelebrationText`. Otherwise the match that begins first in the text wins, then the
 * longest: 恭喜发财 starts `lanterns`, although 恭喜 alone belongs to `confetti`. Apostrophes are
 * deleted but hyphens become spaces, so `happy bday` and `happy b-day` are different phrases and
 * both are needed. Chinese, Japanese, Korean and Thai phrases are also found inside longer words,
 * so very short ones match often. Put `{nth}` between two words, because its pattern requires a
 * space on both sides.
 */
export const celebrationPhrases: readonly CelebrationGroup[] = [
  {
    name: 'Congratulations, work anniversaries, retirements',
    effect: 'confetti',
    phrases: listed(`
      congrats / congratulations / mazel tov / happy anniversary / happy work anniversary / happy {nth} anniversary
      happy {nth} work anniversary / happy retirement / enjoy your retirement / felicidades / felicitaciones
      enhorabuena / parabéns / félicitations / herzlichen glückwunsch / gratuliere / gefeliciteerd / congratulazioni
      gratulacje / tebrikler / поздравляю / поздравляем / selamat ya / tahniah / binabati kita / xin chúc mừng / 恭喜
      祝贺你 / 祝賀你 / おめでとう / 축하합니다 / 축하해요 / ขอแสดงความยินดี / مبروك / تبریک می گویم / مبارک ہو / מזל טוב / बधाई हो
      অভিনন্দন / અભિનંદન / வாழ்த்துக்கள் / అభినందనలు / അഭിനന്ദനങ്ങൾ
    `),
    emoji: ['🎉', '🎊', '🥳'],
  },
  {
    name: 'Pride',
    effect: 'rainbow',
    phrases: listed(`
      happy pride / happy pride month
    `),
    emoji: ['🏳️\u200d🌈'],
  },
  {
    name: 'Birthdays',
    effect: 'balloons',
    phrases: listed(`
      happy birthday / happy {nth} birthday / happy belated birthday / happy bday / happy b-day / hbd
      many happy returns / feliz cumpleaños / feliz cumple / feliz aniversário / joyeux anniversaire
      bon anniversaire / alles gute zum geburtstag / herzlichen glückwunsch zum geburtstag / fijne verjaardag
      gefeliciteerd met je verjaardag / buon compleanno / tanti auguri a te / sto lat
      wszystkiego najlepszego z okazji urodzin / doğum günün kutlu olsun / iyi ki doğdun / с днем рождения
      с днём рождения / selamat ulang tahun / selamat hari jadi / maligayang kaarawan / chúc mừng sinh nhật
      sinh nhật vui vẻ / 生日快乐 / 生日快樂 / お誕生日おめでとう / 誕生日おめでとう / ハッピーバースデー / 생일 축하해 / 생일 축하합니다 / 생일 축하드려요
      สุขสันต์วันเกิด / عيد ميلاد سعيد / تولدت مبارک / تولدتان مبارک / سالگرہ مبارک / יום הולדת שמח / जन्मदिन मुबारक
      जन्मदिन की शुभकामनाएं / जन्मदिन की बधाई / हैप्पी बर्थडे / वाढदिवसाच्या हार्दिक शुभेच्छा / जन्मदिनको शुभकामना
      শুভ জন্মদিন / જન્મદિવસની શુભેચ્છાઓ / ਜਨਮਦਿਨ ਮੁਬਾਰਕ / பிறந்தநாள் வாழ்த்துக்கள் / పుట్టినరోజు శుభాకాంక్షలు
      ಹುಟ್ಟುಹಬ್ಬದ ಶುಭಾಶಯಗಳು / ജന്മദിനാശംസകൾ
    `),
    emoji: ['🎂', '🎈'],
  },
  {
    name: 'New Year, Independence Day and other national days',
    effect: 'fireworks',
    phrases: listed(`
      happy new year / happy new year's eve / happy 4th of july / happy fourth of july / happy independence day
      happy republic day / happy national day / happy canada day / happy australia day / happy bastille day
      feliz año nuevo / próspero año nuevo / felices fiestas patrias / feliz día de la independencia / feliz ano novo
      feliz dia da independência / bonne année / bonne fête nationale / frohes neues jahr / frohes neues
      gutes neues jahr / guten rutsch / gelukkig nieuwjaar / fijne koningsdag / buon anno / felice anno nuovo
      szczęśliwego nowego roku / mutlu yıllar / cumhuriyet bayramımız kutlu olsun / с новым годом / с наступающим
      selamat tahun baru / selamat hari kemerdekaan / dirgahayu indonesia / manigong bagong taon
      maligayang araw ng kalayaan / chúc mừng năm mới / 新年快乐 / 新年快樂 / 国庆快乐 / 國慶快樂 / あけましておめでとう / 明けましておめでとう / 良いお年を
      새해 복 많이 받으세요 / สวัสดีปีใหม่ / سنة جديدة سعيدة / نیا سال مبارک / یوم آزادی مبارک / יום עצמאות שמח
      नया साल मुबारक / नव वर्ष की शुभकामनाएं / स्वतंत्रता दिवस की शुभकामनाएं / गणतंत्र दिवस की शुभकामनाएं
      புத்தாண்டு வாழ்த்துக்கள்
    `),
    emoji: ['🎆', '🎇'],
  },
  {
    name: 'Diwali (and Dhanteras, Bhai Dooj, Tihar, the Gujarati New Year)',
    effect: 'diwali',
    phrases: listed(`
      happy diwali / happy deepavali / happy deepawali / shubh diwali / shubh deepavali / shubh deepawali
      diwali mubarak / happy choti diwali / happy dhanteras / shubh dhanteras / happy bhai dooj / happy bhaubeej
      happy tihar / shubha tihar / happy lakshmi puja / happy govardhan puja / happy gujarati new year / saal mubarak
      nutan varshabhinandan / selamat hari deepavali / शुभ दीपावली / शुभ दिवाली / दिवाली मुबारक / दिवाली की शुभकामनाएं
      दीपावली की शुभकामनाएं / दीपावली की हार्दिक शुभकामनाएं / हैप्पी दिवाली / शुभ धनतेरस / धनतेरस की शुभकामनाएं
      भाई दूज की शुभकामनाएं / दिवाळीच्या हार्दिक शुभेच्छा / शुभ तिहार / तिहारको शुभकामना / শুভ দীপাবলি / শুভ দীপাবলী
      શુભ દિવાળી / દિવાળીની શુભકામનાઓ / સાલ મુબારક / નૂતન વર્ષાભિનંદન / ਦੀਵਾਲੀ ਮੁਬਾਰਕ / ਦੀਵਾਲੀ ਦੀਆਂ ਮੁਬਾਰਕਾਂ
      தீபாவளி வாழ்த்துக்கள் / இனிய தீபாவளி வாழ்த்துக்கள் / దీపావళి శుభాకాంక్షలు / ದೀಪಾವಳಿ ಶುಭಾಶಯಗಳು
      ದೀಪಾವಳಿಯ ಶುಭಾಶಯಗಳು / ദീപാവലി ആശംസകൾ
    `),
    emoji: ['🪔'],
  },
  {
    name: 'Lunar New Year (and Tết, Seollal)',
    effect: 'lanterns',
    phrases: listed(`
      happy lunar new year / happy chinese new year / happy cny / happy spring festival / happy lantern festival
      happy tet / happy tết / happy seollal / gong xi fa cai / gong hey fat choy / kung hei fat choy
      kung hei fat choi / xin nian kuai le / feliz año nuevo chino / joyeux nouvel an chinois
      selamat tahun baru imlek / selamat tahun baru cina / chúc mừng tết / cung chúc tân xuân / an khang thịnh vượng
      恭喜发财 / 恭喜發財 / 春节快乐 / 春節快樂 / 新春快乐 / 新春快樂 / 过年好 / 過年好 / 즐거운 설날 보내세요 / 설날 잘 보내세요 / สุขสันต์วันตรุษจีน
    `),
    emoji: ['🏮', '🧧'],
  },
  {
    name: 'Eid and Ramadan',
    effect: 'stars',
    phrases: listed(`
      eid mubarak / happy eid / blessed eid / eid saeed / eid ul-fitr mubarak / eid al-fitr mubarak
      eid ul-adha mubarak / eid al-adha mubarak / chand raat mubarak / bakrid mubarak / ramadan mubarak
      ramadan kareem / ramzan mubarak / happy ramadan / blessed ramadan / bon ramadan / aïd moubarak / iyi bayramlar
      hayırlı bayramlar / hayırlı ramazanlar / bayramınız mübarek olsun / bayramınız kutlu olsun / selamat hari raya
      selamat idul fitri / selamat idul adha / selamat lebaran / selamat berpuasa / minal aidin wal faizin
      с ураза-байрамом / с курбан-байрамом / عيد مبارك / عيد سعيد / عيدكم مبارك / رمضان كريم / رمضان مبارك
      عید فطر مبارک / عید قربان مبارک / عید مبارک / رمضان مبارک / ईद मुबारक / रमज़ान मुबारक / ঈদ মোবারক / রমজান মোবারক
      ઈદ મુબારક / ਈਦ ਮੁਬਾਰਕ / ஈத் முபாரக் / ഈദ് മുബാറക്
    `),
  },
  {
    name: 'Holi',
    effect: 'colours',
    phrases: listed(`
      happy holi / holi mubarak / shubh holi / holi hai / happy dhuleti / happy rang panchami / happy phagwah
      होली मुबारक / होली की शुभकामनाएं / होली की हार्दिक शुभकामनाएं / शुभ होली / हैप्पी होली
      होळीच्या हार्दिक शुभेच्छा / শুভ দোলযাত্রা / શુભ હોળી / ਹੋਲੀ ਮੁਬਾਰਕ / హోలీ శుభాకాంక్షలు
    `),
  },
  {
    name: 'Christmas and the winter holidays',
    effect: 'snow',
    phrases: listed(`
      merry christmas / happy christmas / merry xmas / happy xmas / happy holidays / season's greetings / happy winter
      happy winter solstice / happy boxing day / it's snowing / let it snow / feliz navidad / felices fiestas
      feliz natal / boas festas / joyeux noël / joyeuses fêtes / bonnes fêtes / frohe weihnachten
      fröhliche weihnachten / frohes fest / prettige kerstdagen / vrolijk kerstfeest / fijne feestdagen / buon natale
      buone feste / wesołych świąt / mutlu noeller / с рождеством / selamat natal / selamat hari krismas
      maligayang pasko / giáng sinh vui vẻ / chúc mừng giáng sinh / 圣诞快乐 / 聖誕快樂 / 圣诞节快乐 / 聖誕節快樂 / メリークリスマス / 메리 크리스마스
      즐거운 성탄절 보내세요 / สุขสันต์วันคริสต์มาส / عيد ميلاد مجيد / کریسمس مبارک / חג מולד שמח / क्रिसमस की शुभकामनाएं
      मेरी क्रिसमस / கிறிஸ்துமஸ் வாழ்த்துக்கள் / ക്രിസ്മസ് ആശംസകൾ
    `),
    emoji: ['❄️', '☃️', '⛄', '🎄', '🎅'],
  },
  {
    name: 'Hanukkah',
    effect: 'hanukkah',
    phrases: listed(`
      happy hanukkah / happy chanukah / happy hanukah / hanukkah sameach / chanukah sameach / chag hanukkah sameach
      חנוכה שמח / חג חנוכה שמח
    `),
    emoji: ['🕎'],
  },
  {
    name: 'Thanksgiving',
    effect: 'leaves',
    phrases: listed(`
      happy thanksgiving / happy turkey day / happy friendsgiving / happy fall / happy fall y'all / happy autumn
      happy first day of fall / happy first day of autumn / happy harvest festival / feliz día de acción de gracias
      feliz dia de ação de graças / joyeuse action de grâce / frohes erntedankfest / 感恩节快乐 / 感恩節快樂 / 추수감사절 잘 보내세요
    `),
    emoji: ['🍂', '🍁', '🦃'],
  },
  {
    name: "Valentine's Day, Mother's Day, Father's Day, Women's Day",
    effect: 'hearts',
    phrases: listed(`
      happy valentine's day / happy valentine's / happy galentine's day / happy mother's day / happy mothering sunday
      happy father's day / happy women's day / happy international women's day / feliz san valentín
      feliz día de san valentín / feliz día de los enamorados / feliz día de la madre / feliz día de las madres
      feliz día del padre / feliz día de la mujer / feliz dia dos namorados / feliz dia das mães / feliz dia dos pais
      feliz dia da mulher / feliz dia das mulheres / joyeuse saint-valentin / bonne saint-valentin
      bonne fête des mères / bonne fête des pères / bonne journée de la femme / alles gute zum valentinstag
      alles gute zum muttertag / alles gute zum vatertag / alles gute zum frauentag / fijne valentijnsdag
      fijne moederdag / fijne vaderdag / buon san valentino / buona festa della mamma / buona festa del papà
      buona festa della donna / szczęśliwych walentynek / wszystkiego najlepszego z okazji dnia kobiet
      wszystkiego najlepszego z okazji dnia matki / sevgililer günün kutlu olsun / anneler günün kutlu olsun
      babalar günün kutlu olsun / kadınlar günün kutlu olsun / с 8 марта / с днем святого валентина / с днем матери
      selamat hari ibu / selamat hari ayah / maligayang araw ng mga ina / maligayang araw ng mga puso
      chúc mừng ngày của mẹ / chúc mừng ngày quốc tế phụ nữ / 情人节快乐 / 情人節快樂 / 母亲节快乐 / 母親節快樂 / 父亲节快乐 / 父親節快樂 / 妇女节快乐
      母の日おめでとう / ハッピーバレンタイン / 해피 발렌타인데이 / สุขสันต์วันวาเลนไทน์ / สุขสันต์วันแม่ / महिला दिवस की शुभकामनाएं
    `),
  },
  {
    name: 'Halloween',
    effect: 'spooky',
    phrases: listed(`
      happy halloween / trick or treat / happy spooky season / feliz halloween / joyeux halloween / ハッピーハロウィン
    `),
    emoji: ['🎃', '👻'],
  },
  {
    name: 'Easter and Nowruz',
    effect: 'spring',
    phrases: listed(`
      happy easter / happy spring / happy first day of spring / happy nowruz / happy norooz / nowruz mubarak
      happy persian new year / felices pascuas / feliz pascua / feliz páscoa / joyeuses pâques / frohe ostern
      vrolijk pasen / buona pasqua / wesołej wielkanocy / nevruz kutlu olsun / с пасхой / христос воскрес
      selamat paskah / chúc mừng phục sinh / 复活节快乐 / 復活節快樂 / ハッピーイースター / 즐거운 부활절 보내세요 / สุขสันต์วันอีสเตอร์
      نوروز مبارک / عید نوروز مبارک / سال نو مبارک / ഈസ്റ്റർ ആശംസകൾ
    `),
    emoji: ['🐣'],
  },
  {
    name: "India's festivals: Navratri, Durga Puja, Dussehra, Ganesh Chaturthi, Onam, Pongal, Sankranti, Lohri, Baisakhi, Ugadi, Rakhi and more; the Day of the Dead",
    effect: 'marigold',
    phrases: listed(`
      happy navratri / shubh navratri / happy durga puja / happy durga ashtami / shubho mahalaya / shubho bijoya
      happy dussehra / happy dasara / happy vijayadashami / happy dashain / happy ganesh chaturthi
      ganpati bappa morya / happy onam / onam ashamsakal / happy pongal / happy makar sankranti / happy sankranti
      happy uttarayan / happy lohri / happy baisakhi / happy vaisakhi / happy ugadi / happy gudi padwa / happy vishu
      happy bihu / happy puthandu / happy pohela boishakh / shubho noboborsho / happy raksha bandhan / happy rakhi
      happy janmashtami / happy ram navami / happy hanuman jayanti / happy maha shivratri / happy karva chauth
      happy teej / happy chhath puja / happy vasant panchami / happy saraswati puja / happy gurpurab
      happy guru purnima / happy mahavir jayanti / happy akshaya tritiya / happy day of the dead
      feliz día de muertos / feliz día de los muertos / शुभ नवरात्रि / नवरात्रि की शुभकामनाएं / दशहरा की शुभकामनाएं
      विजयादशमी की शुभकामनाएं / गणेश चतुर्थी की शुभकामनाएं / गणपति बप्पा मोरया / गणपती बाप्पा मोरया
      रक्षाबंधन की शुभकामनाएं / जन्माष्टमी की शुभकामनाएं / मकर संक्रांति की शुभकामनाएं / लोहड़ी की शुभकामनाएं
      छठ पूजा की शुभकामनाएं / गुढीपाडव्याच्या हार्दिक शुभेच्छा / दशैंको शुभकामना / শুভ মহালয়া / শুভ বিজয়া
      শুভ নববর্ষ / শারদ শুভেচ্ছা / શુભ નવરાત્રી / ઉત્તરાયણની શુભેચ્છાઓ / રક્ષાબંધનની શુભેચ્છાઓ / ਲੋਹੜੀ ਮੁਬਾਰਕ
      ਵਿਸਾਖੀ ਮੁਬਾਰਕ / பொங்கல் வாழ்த்துக்கள் / இனிய பொங்கல் வாழ்த்துக்கள் / விநாயகர் சதுர்த்தி வாழ்த்துக்கள்
      ఉగాది శుభాకాంక్షలు / సంక్రాంతి శుభాకాంక్షలు / దసరా శుభాకాంక్షలు / వినాయక చవితి శుభాకాంక్షలు / ಯುಗಾದಿ ಶುಭಾಶಯಗಳು
      ದಸರಾ ಶುಭಾಶಯಗಳು / ಸಂಕ್ರಾಂತಿ ಶುಭಾಶಯಗಳು / ഓണാശംസകൾ / വിഷു ആശംസകൾ / happy bathukamma / happy thaipusam
      happy rath yatra
    `),
  },
  {
    name: "St. Patrick's Day",
    effect: 'shamrocks',
    phrases: listed(`
      happy st. patrick's day / happy saint patrick's day / happy st. paddy's day / happy paddy's day
    `),
    emoji: ['☘️', '🍀'],
  },
  {
    name: 'A new baby',
    effect: 'baby',
    phrases: listed(`
      congrats on the new baby / congratulations on the new baby / congrats on your new baby
      congratulations on your new baby / congrats on the baby / congratulations on the baby / congrats on the newborn
      congratulations on the newborn / congrats new parents / congrats to the new parents / it's a girl / it's a boy
      it's twins / welcome to the world / welcome baby / happy baby shower
    `),
  },
  {
    name: 'Weddings and engagements',
    effect: 'wedding',
    phrases: listed(`
      congrats on your wedding / congratulations on your wedding / congrats on the wedding
      congratulations on the wedding / congrats on your engagement / congratulations on your engagement
      congrats on the engagement / congratulations on the engagement / congrats on getting married
      congratulations on getting married / congrats on getting engaged / congratulations on getting engaged
      congrats newlyweds / just married / just got engaged / she said yes / happy wedding day / happy wedding
      happy wedding anniversary / happy {nth} wedding anniversary
    `),
    emoji: ['💍'],
  },
  {
    name: 'Graduations',
    effect: 'graduation',
    phrases: listed(`
      happy graduation / happy graduation day / congrats grad / congrats grads / congrats graduate
      congrats graduates / congratulations graduate / congratulations graduates / congrats on your graduation
      congratulations on your graduation / congrats on graduating / congratulations on graduating
    `),
    emoji: ['🎓'],
  },
  {
    name: 'Welcomes and farewells',
    effect: 'welcome',
    phrases: listed(`
      welcome to the team / welcome to the company / welcome aboard / welcome on board / happy first day
      happy last day / farewell and good luck / good luck on your next adventure / best of luck in your new role
      we'll miss you / we will miss you
    `),
  },
  {
    name: 'Launches',
    effect: 'rockets',
    phrases: listed(`
      happy launch day / happy launch / happy release day / we're live / we are live / we have liftoff
      we just launched / congrats on the launch / congratulations on the launch / congrats on shipping
    `),
  },
  {
    name: 'Wins: deals, targets, records, a job well done',
    effect: 'trophy',
    phrases: listed(`
      we did it / we won / we nailed it / we crushed it / we made it happen / you crushed it / you nailed it
      closed won / deal closed / we closed the deal / we won the deal / we hit our target / we hit the target
      we hit our goal / we beat our target / target achieved / goal achieved / milestone reached / record month
      record quarter / record year / a new record / well done team / great job team / great work team / good job team
      amazing work team / way to go team / kudos to the team / hats off to the team / a job well done
    `),
    emoji: ['🏆'],
  },
  {
    name: "Appreciation days: Teachers', Nurses', Doctors', Boss's, Admin Professionals', Employee Appreciation, Labor Day",
    effect: 'applause',
    phrases: listed(`
      happy teachers' day / happy teacher's day / happy world teachers' day / happy teacher appreciation day
      happy teacher appreciation week / happy nurses' day / happy nurses' week / happy doctors' day / happy boss's day
      happy bosses' day / happy admin professionals' day / happy administrative professionals' day / happy admin day
      happy employee appreciation day / happy employee appreciation week / happy customer service week
      happy engineers' day / happy labor day / happy labour day / happy workers' day
    `),
  },
  {
    name: 'Summer',
    effect: 'summer',
    phrases: listed(`
      happy summer / happy midsummer / happy first day of summer / happy summer solstice / happy summer break
    `),
  },
  {
    name: 'Earth Day, World Environment Day, Arbor Day',
    effect: 'earth',
    phrases: listed(`
      happy earth day / happy world environment day / happy arbor day
    `),
  },
  {
    name: 'Rosh Hashanah',
    effect: 'apples',
    phrases: listed(`
      shana tova / shanah tovah / l'shana tova / shana tova umetuka / happy rosh hashanah / happy rosh hashana
      happy jewish new year / שנה טובה / שנה טובה ומתוקה / ראש השנה שמח
    `),
  },
  {
    name: 'Passover, Sukkot, Shavuot; Vesak; Kwanzaa',
    effect: 'sparkle',
    phrases: listed(`
      chag sameach / chag pesach sameach / happy passover / happy pesach / happy sukkot / happy shavuot / happy vesak
      happy vesak day / happy wesak / happy buddha purnima / happy buddha day / selamat hari waisak / happy kwanzaa
      joyous kwanzaa / חג שמח
    `),
  },
  {
    name: 'Purim, Mardi Gras, Carnival, Cinco de Mayo',
    effect: 'carnival',
    phrases: listed(`
      happy purim / chag purim sameach / purim sameach / happy mardi gras / joyeux mardi gras / bon carnaval
      happy carnival / feliz carnaval / bom carnaval / happy cinco de mayo
    `),
    emoji: ['🎭'],
  },
  {
    name: 'Mid-Autumn Festival and Chuseok',
    effect: 'moon',
    phrases: listed(`
      happy mid-autumn festival / happy mid-autumn / happy moon festival / happy mooncake festival / happy chuseok
      中秋快乐 / 中秋快樂 / 中秋节快乐 / 中秋節快樂 / 즐거운 추석 보내세요
    `),
    emoji: ['🥮'],
  },
  {
    name: 'Songkran (the Thai New Year)',
    effect: 'water',
    phrases: listed(`
      happy songkran / happy thai new year / สุขสันต์วันสงกรานต์
    `),
  },
];
