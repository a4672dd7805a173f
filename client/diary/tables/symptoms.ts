/** The names of a child's symptoms in the languages of the app, as parents type them; a full stop ends each. */
export const SYMPTOM_SYNONYMS = {
  'sym.cough':
    'кашель.cough.咳嗽.tos.سعال.खाँसी.tosse.toux.Husten.せき.기침.batuk.ho.ไอ.öksürük.kaszel.hoesten.tuse.köhögés.kašel.hosta.yoʻtal.βήχας.жөтел.שיעול.кашлица.kašalj.hoste.yskä',
  'sym.runnyNose':
    'насморк.runny nose.流鼻涕.流鼻水.mocos.سيلان أنف.बहती नाक.coriza.nez qui coule.Schnupfen.鼻水.콧물.pilek.selesema.sổ mũi.น้ำมูกไหล.burun akıntısı.naso che cola.katar.нежить.loopneus.nas care curge.orrfolyás.rýma.snuva.burun oqishi.καταρροή.мұрыннан су ағуы.נזלת.хрема.curenje nosa.løbenæse.nuha.rennende nese',
  'sym.rash':
    'сыпь.rash.皮疹.疹子.sarpullido.طفح.चकत्ते.manchas na pele.rougeurs.Ausschlag.発疹.발진.ruam.phát ban.ผื่น.döküntü.eruzione cutanea.wysypka.висип.uitslag.erupție.kiütés.vyrážka.utslag.toshma.εξάνθημα.бөртпе.פריחה.обрив.osip.udslæt.ihottuma.utslett',
  'sym.vomiting':
    'рвота.vomiting.呕吐.嘔吐.vómitos.قيء.उल्टी.vômito.vomissements.Erbrechen.おう吐.구토.muntah.nôn.อาเจียน.kusma.vomito.wymioty.блювання.braken.vărsături.hányás.zvracení.kräkningar.qusish.εμετός.құсу.הקאה.повръщане.povraćanje.opkast.oksentelu.oppkast',
  'sym.diarrhea':
    'понос.diarrhea.腹泻.腹瀉.diarrea.إسهال.दस्त.diarreia.diarrhée.Durchfall.下痢.설사.diare.cirit-birit.tiêu chảy.ท้องเสีย.ishal.biegunka.пронос.diarree.diaree.hasmenés.průjem.diarré.ich ketishi.διάρροια.іш өту.שלשול.диария.proljev.ripuli.diaré',
  'sym.noAppetite':
    'отказ от еды.poor appetite.不肯吃.rechaza la comida.رفض الطعام.खाने से इनकार.recusa comida.refuse de manger.verweigert das Essen.食欲がない.안 먹음.menolak makan.bỏ ăn.ไม่ยอมกิน.yemek reddi.rifiuta il cibo.odmawia jedzenia.відмова від їжі.weigert eten.refuză mâncarea.ételvisszautasítás.odmítá jídlo.vägrar mat.ovqatdan bosh tortish.άρνηση φαγητού.тамақтан бас тарту.סירוב לאכול.отказ от храна.odbijanje hrane.afviser mad.kieltäytyy syömästä.nekter mat',
  'sym.lethargy':
    'вялость.lethargy.精神差.沒精神.decaimiento.خمول.सुस्ती.moleza.apathie.Schlappheit.ぐったり.기운 없음.lemas.lesu.lừ đừ.ซึม.halsizlik.apatia.млявість.lusteloosheid.apatie.bágyadtság.malátnost.slöhet.holsizlik.νωθρότητα.селқостық.רפיון.отпуснатост.mlitavost.slaphed.veltto olo.slapphet',
  'sym.crying':
    'плач.crying.哭闹.哭鬧.llanto.بكاء.रोना.choro.pleurs.Weinen.泣く.울음.menangis.quấy khóc.ร้องไห้.ağlama.pianto.płacz.huilen.plâns.sírás.pláč.gråt.yigʻi.κλάμα.жылау.בכי.plač.gråd.itku',
  'sym.constipation':
    'запор.constipation.便秘.便祕.estreñimiento.إمساك.क़ब्ज़.prisão de ventre.Verstopfung.변비.sembelit.táo bón.ท้องผูก.kabızlık.stitichezza.zaparcie.закреп.verstopping.constipație.székrekedés.zácpa.förstoppning.qabziyat.δυσκοιλιότητα.іш қату.עצירות.запек.zatvor.forstoppelse.ummetus',
  'sym.colic':
    'колики.colic.肠绞痛.腸絞痛.cólicos.مغص.पेट का दर्द.cólica.coliques.Koliken.コリック.영아산통.kolik.đau bụng co thắt.โคลิก.coliche.kolka.кольки.krampjes.colici.kólika.koliky.sanchiq.κολικοί.шаншу.קוליק.grčevi.koliikki.kolikk',
  'sym.spitUp':
    'срыгивание.spitting up.吐奶.regurgitaciones.ترجيع.दूध उगलना.golfadas.régurgitations.Spucken.吐き戻し.게워냄.gumoh.meluah susu.trớ sữa.แหวะนม.çıkarma.rigurgito.ulewanie.зригування.spugen.regurgitare.bukizás.ublinkávání.gulpning.sut qaytarish.αναγωγή.сүт қайтару.פליטה.връщане на храна.bljuckanje.gylp.pulautus.gulping',
  'sym.hiccup':
    'икота.hiccups.打嗝.hipo.حازوقة.हिचकी.soluços.hoquet.Schluckauf.しゃっくり.딸꾹질.cegukan.sedu.nấc cụt.สะอึก.hıçkırık.singhiozzo.czkawka.гикавка.hik.sughiț.csuklás.škytavka.hicka.hiqichoq.λόξιγκας.ықылық.שיהוקים.хълцане.štucanje.hikke.hikka',
  'sym.gas':
    'газы.gas.غازات.plynatost.Blähungen.luft i maven.ilmavaivat.газове.vjetrovi.גזים.gases.kembung.おなかのガス.αέρια.배 가스.winderigheid.gazy.gaze.gaz.गैस.gaser.puffadás.gazlar.胀气.脹氣.газдар.luft i magen.гази.ท้องอืด.đầy hơi',
} as const
