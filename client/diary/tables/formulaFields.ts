/** What a formula's makers tell of 100 ml of it, in the order in which it is shown. */

type FieldType = 'text' | 'flag' | 'list'

export type FormulaField = {
  key: string
  /** In Russian, as are the unit and the group. */
  label: string
  group: string
} & ({ unit: string; type?: undefined } | { type: FieldType; unit?: undefined })

/** Each group with its fields: the key, the unit or else the type, and the label. */
const FIELDS = `
# Основное
energyKcal ккал Энергия
protein г Белок
proteinType text Вид белка
wheyCasein text Сыворотка : казеин
proteinSource text Молоко
fat г Жиры
carbs г Углеводы
# Жиры
satFat г Насыщенные
palmOil flag Пальмовое масло
milkFat flag Молочный жир
mfgm flag MFGM
linoleic мг Линолевая
alphaLinolenic мг α-линоленовая
dha мг ДГК
ara мг АРК
# Углеводы
lactose г Лактоза
sugars г Сахара
carbSources list Источники
fiber г Волокна
# Добавки
prebiotics text Пребиотики
probiotic text Пробиотик
hmo list HMO
hmoMg мг HMO всего
nucleotides мг Нуклеотиды
lutein мкг Лютеин
taurine мг Таурин
carnitine мг Карнитин
choline мг Холин
inositol мг Инозит
thickener text Загуститель
organic flag Органик
# Витамины
vitA мкг A
vitD мкг D
vitE мг E
vitK мкг K
vitC мг C
b1 мг B1
b2 мг B2
niacin мг Ниацин
b6 мг B6
folate мкг Фолаты
b12 мкг B12
biotin мкг Биотин
pantothenic мг Пантотеновая
# Минералы
calcium мг Кальций
phosphorus мг Фосфор
magnesium мг Магний
sodium мг Натрий
potassium мг Калий
chloride мг Хлориды
iron мг Железо
zinc мг Цинк
copper мкг Медь
manganese мкг Марганец
iodine мкг Йод
selenium мкг Селен
`

const isType = (value: string): value is FieldType => ['text', 'flag', 'list'].includes(value)

export const FORMULA_FIELDS: readonly FormulaField[] = FIELDS.split('# ').flatMap((part) => {
  const [group = '', ...lines] = part.trim().split('\n')
  return lines.map((line) => {
    const [key = '', kind = '', ...label] = line.split(' ')
    const field = { key, label: label.join(' '), group }
    return isType(kind) ? { ...field, type: kind } : { ...field, unit: kind }
  })
})
